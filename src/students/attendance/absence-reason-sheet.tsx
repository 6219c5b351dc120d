import { useState } from "react";
import type { AbsenceDetails } from "@/roster/attendance-service";
import { Button } from "@/shell/controls/button";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useOpeningCount } from "@/shell/controls/use-opening-count";
import { AbsenceFields, answerOnTopOf } from "./absence-fields";

interface AbsenceReasonSheetProps extends AbsenceDetails {
  open: boolean;
  onClose: () => void;
  studentName: string;
  onSave: (details: AbsenceDetails) => void;
}

/** Asks whether an absence was excused and why. What isn't saved is gone with the sheet. */
export function AbsenceReasonSheet({
  open,
  onClose,
  studentName,
  onSave,
  ...details
}: AbsenceReasonSheetProps) {
  const opening = useOpeningCount(open);
  return (
    <ResponsiveSheet
      open={open}
      onClose={onClose}
      title={`علت غیبت — ${studentName}`}
      // A thumb that strays beside the sheet must not throw a written reason away.
      closeOnBackdropClick={false}
    >
      <AbsenceReasonForm
        key={opening}
        {...details}
        onSave={(answer) => {
          onSave(answer);
          onClose();
        }}
      />
    </ResponsiveSheet>
  );
}

function AbsenceReasonForm({ onSave, ...details }: AbsenceDetails & Pick<AbsenceReasonSheetProps, "onSave">) {
  const [opened] = useState(details);
  const [answer, setAnswer] = useState(details);
  return (
    <form
      className="grid gap-3"
      onSubmit={(event) => {
        event.preventDefault();
        onSave(answerOnTopOf(details, opened, answer));
      }}
    >
      <AbsenceFields value={answer} onChange={setAnswer} />
      <p className="text-muted-foreground text-xs">
        پیش‌فرض بدون انتخاب است؛ می‌توانی بعداً از همین‌جا تغییرش دهید.
      </p>
      <Button type="submit" size="lg">
        ذخیره
      </Button>
    </form>
  );
}
