import { useId, useState } from "react";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { FieldError, FieldLabel } from "@/shell/controls/field";
import { fieldClass } from "@/shell/controls/input";
import type { Attendance } from "@/store/core/records";
import { ExcusedChoiceButtons } from "@/students/screens/excused-choice-buttons";
import { attendanceService } from "@/students/services/attendance-service";

interface AbsenceDetailsFormProps {
  row: Attendance;
  onSaved: () => void;
  onCancel: () => void;
}

/** Whether an absence was excused and why, in its place in the list. */
export function AbsenceDetailsForm({ row, onSaved, onCancel }: AbsenceDetailsFormProps) {
  const id = useId();
  const [excused, setExcused] = useState(row.excused);
  const [description, setDescription] = useState(row.description ?? "");
  const [isSaving, setSaving] = useState(false);
  const [hasFailed, setFailed] = useState(false);

  async function save() {
    setSaving(true);
    setFailed(false);
    try {
      await attendanceService.updateAbsenceDetails(row.id, {
        excused,
        description: description.trim() || undefined,
      });
    } catch {
      setFailed(true);
      setSaving(false);
      return;
    }
    onSaved();
  }

  return (
    <form
      className="grid gap-3"
      onSubmit={(event) => {
        event.preventDefault();
        if (!isSaving) void save();
      }}
    >
      <p className="font-medium">آیا این غیبت موجه بوده است؟</p>
      <ExcusedChoiceButtons value={excused} onChange={setExcused} />
      <div className="grid gap-1.5">
        <FieldLabel htmlFor={id}>علت غیبت (اختیاری)</FieldLabel>
        <textarea
          id={id}
          aria-label="علت غیبت"
          rows={3}
          placeholder="مثلاً: مریض بود"
          value={description}
          onChange={(event) => setDescription(event.target.value)}
          className={cn(fieldClass, "field-sizing-content max-h-60 min-h-28")}
        />
      </div>
      <div className="grid grid-cols-2 gap-2">
        <Button type="submit" busy={isSaving}>
          {isSaving ? "در حال ذخیره..." : "ذخیره"}
        </Button>
        <Button variant="secondary" disabled={isSaving} onClick={onCancel}>
          لغو
        </Button>
      </div>
      {hasFailed && (
        <div role="alert">
          <FieldError>ذخیره نشد — دوباره تلاش کن</FieldError>
        </div>
      )}
    </form>
  );
}
