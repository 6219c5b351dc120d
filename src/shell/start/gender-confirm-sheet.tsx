import { useEffect, useState } from "react";
import { useLocation } from "wouter";
import { Button } from "@/shell/controls/button";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useBlockingSlot } from "@/shell/slots/use-slots";
import { useLiveStore } from "@/shell/use-live-store";
import type { Sex } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { genderQuestion, mayAskGender, noteGenderAsked } from "./gender-question";

const OPTIONS: readonly { value: Sex; label: string }[] = [
  { value: "female", label: "خانم" },
  { value: "male", label: "آقا" },
];

/** Asks how the teacher wants to be addressed, until she has answered or been asked on three days. */
export function GenderConfirmSheet() {
  const [path] = useLocation();
  const { data: isOpenQuestion, isLoading } = useLiveStore(genderQuestion);
  const [isDue, setDue] = useState(mayAskGender);
  const [isSaving, setSaving] = useState(false);
  const isWanted = isDue && isOpenQuestion && !path.startsWith("/onboarding");
  const isGranted = useBlockingSlot("genderConfirm", isLoading ? "pending" : isWanted ? "wanted" : "idle");
  useEffect(() => {
    if (isGranted) noteGenderAsked();
  }, [isGranted]);

  const dismiss = () => setDue(false);

  async function answer(sex: Sex) {
    setSaving(true);
    try {
      await repositories.teacher.patch({ sex, sexConfirmed: true });
    } finally {
      setSaving(false);
      dismiss();
    }
  }

  return (
    <ResponsiveSheet open={isGranted} onClose={dismiss} title="خانم یا آقا؟">
      <p className="mb-4 text-muted-foreground">تا دستیار تو را درست خطاب کند.</p>
      <div className="grid grid-cols-2 gap-3">
        {OPTIONS.map(({ value, label }) => (
          <Button key={value} variant="outline" size="lg" disabled={isSaving} onClick={() => answer(value)}>
            {label}
          </Button>
        ))}
      </div>
      <Button variant="ghost" className="mt-2 w-full" disabled={isSaving} onClick={dismiss}>
        بعداً
      </Button>
    </ResponsiveSheet>
  );
}
