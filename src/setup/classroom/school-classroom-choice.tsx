import { Building2 } from "lucide-react";
import { useState } from "react";
import { useOnboardingStore } from "@/shell/classroom/onboarding-store";
import { useOnboardingWay } from "@/shell/classroom/use-onboarding-way";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useOpeningCount } from "@/shell/controls/use-opening-count";
import { useLiveQuery } from "@/shell/use-live-query";
import { useWrite } from "@/shell/use-write";
import { db } from "@/store/core/db";
import { isPhoneBound, readSettingsRow } from "@/store/core/settings-row";
import { OnboardingService } from "../onboarding-service";

const readIsSignedIn = async () => isPhoneBound(await readSettingsRow(db));

/** The way out of the classroom step for a teacher whose classroom comes from the school. */
export function SchoolClassroomChoice() {
  const mode = useOnboardingStore((store) => store.mode);
  const [isOpen, setOpen] = useState(false);
  const { data: isSignedIn = false } = useLiveQuery(readIsSignedIn, []);
  const opening = useOpeningCount(isOpen);
  if (mode !== "initial") return null;

  return (
    <>
      <Button variant="ghost" className="w-full" onClick={() => setOpen(true)}>
        <Building2 />
        کلاسم را از مدرسه می‌گیرم
      </Button>
      <ChoiceSheet key={opening} open={isOpen} isSignedIn={isSignedIn} onClose={() => setOpen(false)} />
    </>
  );
}

interface ChoiceSheetProps {
  open: boolean;
  isSignedIn: boolean;
  onClose: () => void;
}

function ChoiceSheet({ open, isSignedIn, onClose }: ChoiceSheetProps) {
  const way = useOnboardingWay();
  const { isBusy, error, run } = useWrite();
  // Until the next page is there nothing may be stored a second time.
  const [isStored, setStored] = useState(false);
  const isSaving = isBusy || isStored;

  async function finish() {
    const { teacher, reset } = useOnboardingStore.getState();
    if (!teacher) {
      way.leaveTo("/onboarding");
      return;
    }
    const hasStored = await run(
      () => new OnboardingService().completeWithoutClassroom({ teacher }),
      () => "ذخیره‌ی اطلاعات ناموفق بود — دوباره تلاش کن",
    );
    setStored(hasStored);
    if (!hasStored) return;
    reset();
    way.leaveTo("/home");
  }

  return (
    <ResponsiveSheet
      open={open}
      onClose={() => !isSaving && onClose()}
      title="کلاس را از مدرسه بگیر"
      closeOnAndroidBack={!isSaving}
      closeOnBackdropClick={!isSaving}
    >
      <div className="grid gap-4">
        <p>
          {isSignedIn
            ? "کلاسی نمی‌سازی. مدرسه کلاست را به شماره‌ات می‌فرستد؛ پیشنهادش را در خانه می‌بینی و می‌پذیری. هر وقت خواستی هم می‌توانی خودت کلاس بسازی."
            : "کلاس مدرسه به شماره‌ی موبایلت می‌رسد، پس اول باید با شماره وارد شده باشی. مرحله‌ی ورود را قبلاً رد کرده‌ای."}
        </p>
        {error && <ActionError>{error}</ActionError>}
        <div className="flex gap-2">
          <Button variant="secondary" className="flex-1" disabled={isSaving} onClick={onClose}>
            برگشت
          </Button>
          {isSignedIn ? (
            <Button className="flex-2" busy={isSaving} onClick={finish}>
              ادامه، بدون ساخت کلاس
            </Button>
          ) : (
            <Button className="flex-2" onClick={() => way.goOn("/onboarding/account")}>
              ورود با شماره
            </Button>
          )}
        </div>
      </div>
    </ResponsiveSheet>
  );
}
