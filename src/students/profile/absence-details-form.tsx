import { useState } from "react";
import { type AbsenceDetails, attendanceService } from "@/roster/attendance-service";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import type { Attendance } from "@/store/core/records";
import { AbsenceFields } from "@/students/attendance/absence-fields";

interface AbsenceDetailsFormProps {
  row: Attendance;
  onSaved: () => void;
  onCancel: () => void;
}

/** Whether an absence was excused and why, in its place in the list. */
export function AbsenceDetailsForm({ row, onSaved, onCancel }: AbsenceDetailsFormProps) {
  const [details, setDetails] = useState<AbsenceDetails>(row);
  const [isSaving, setSaving] = useState(false);
  const [hasFailed, setFailed] = useState(false);

  async function save() {
    setSaving(true);
    setFailed(false);
    try {
      await attendanceService.updateAbsenceDetails(row.id, {
        excused: details.excused,
        description: details.description?.trim() || undefined,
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
      <AbsenceFields value={details} onChange={setDetails} />
      <div className="grid grid-cols-2 gap-2">
        <Button type="submit" busy={isSaving}>
          {isSaving ? "در حال ذخیره..." : "ذخیره"}
        </Button>
        <Button variant="secondary" disabled={isSaving} onClick={onCancel}>
          لغو
        </Button>
      </div>
      {hasFailed && <ActionError>ذخیره نشد — دوباره تلاش کن</ActionError>}
    </form>
  );
}
