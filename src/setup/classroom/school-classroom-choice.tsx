import { Building2 } from "lucide-react";
import { useState } from "react";
import { useLocation } from "wouter";
import { linkTo } from "@/shell/addresses";
import { useOnboardingStore } from "@/shell/classroom/onboarding-store";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { db } from "@/store/core/db";
import { isPhoneBound, readSettingsRow } from "@/sync/engine/settings-row";
import { OnboardingService } from "../onboarding-service";

/** The way out of the classroom step for a teacher whose classroom comes from the school. */
export function SchoolClassroomChoice() {
  const [, navigate] = useLocation();
  const mode = useOnboardingStore((store) => store.mode);
  const [isOpen, setOpen] = useState(false);
  const [isSignedIn, setSignedIn] = useState(false);
  const [isSaving, setSaving] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  if (mode !== "initial") return null;

  const close = () => !isSaving && setOpen(false);

  async function open() {
    setFailed(false);
    setSignedIn(isPhoneBound(await readSettingsRow(db)));
    setOpen(true);
  }

  async function finish() {
    const { teacher, reset } = useOnboardingStore.getState();
    if (!teacher) {
      navigate(linkTo("/onboarding"), { replace: true });
      return;
    }
    setSaving(true);
    setFailed(false);
    try {
      await new OnboardingService().completeWithoutClassroom({ teacher });
      reset();
      navigate(linkTo("/home"), { replace: true });
    } catch (error) {
      console.error("The setup could not be saved", error);
      setFailed(true);
      setSaving(false);
    }
  }

  return (
    <>
      <Button variant="ghost" className="w-full" onClick={open}>
        <Building2 />
        کلاسم را از مدرسه می‌گیرم
      </Button>
      <ResponsiveSheet
        open={isOpen}
        onClose={close}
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
          {hasFailed && <ActionError>ذخیره‌ی اطلاعات ناموفق بود — دوباره تلاش کن</ActionError>}
          <div className="flex gap-2">
            <Button variant="secondary" className="flex-1" disabled={isSaving} onClick={close}>
              برگشت
            </Button>
            {isSignedIn ? (
              <Button className="flex-2" busy={isSaving} onClick={finish}>
                ادامه، بدون ساخت کلاس
              </Button>
            ) : (
              <Button className="flex-2" onClick={() => navigate(linkTo("/onboarding/account"))}>
                ورود با شماره
              </Button>
            )}
          </div>
        </div>
      </ResponsiveSheet>
    </>
  );
}
