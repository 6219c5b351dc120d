import { useId, useState } from "react";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { FieldLabel } from "@/shell/controls/field";
import { fieldClass } from "@/shell/controls/input";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { ExcusedChoiceButtons } from "@/students/screens/excused-choice-buttons";
import type { AbsenceDetails } from "@/students/services/attendance-service";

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
  // Every opening has a form of its own, which starts from what is known of the absence.
  const [visit, setVisit] = useState({ open, count: 0 });
  if (open !== visit.open) setVisit({ open, count: visit.count + Number(open) });
  return (
    <ResponsiveSheet open={open} onClose={onClose} title={`علت غیبت — ${studentName}`}>
      <AbsenceReasonForm
        key={visit.count}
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
  const id = useId();
  const [excused, setExcused] = useState(details.excused);
  const [description, setDescription] = useState(details.description ?? "");
  return (
    <form
      className="grid gap-3"
      onSubmit={(event) => {
        event.preventDefault();
        onSave({ excused, description: description.trim() || undefined });
      }}
    >
      <p className="font-medium">آیا این غیبت موجه بوده است؟</p>
      <ExcusedChoiceButtons value={excused} onChange={setExcused} />
      <div className="grid gap-1.5">
        <FieldLabel htmlFor={id}>علت غیبت (اختیاری)</FieldLabel>
        <textarea
          id={id}
          rows={3}
          placeholder="مثلاً: مریض بود"
          value={description}
          onChange={(event) => setDescription(event.target.value)}
          className={cn(fieldClass, "resize-none")}
        />
      </div>
      <p className="text-muted-foreground text-xs">
        پیش‌فرض بدون انتخاب است؛ می‌توانی بعداً از همین‌جا تغییرش دهید.
      </p>
      <Button type="submit" size="lg">
        ذخیره
      </Button>
    </form>
  );
}
