import { useState } from "react";
import { type AbsenceDetails, attendanceService } from "@/roster/attendance-service";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { useWrite } from "@/shell/use-write";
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
  const { isBusy, error, run } = useWrite();

  async function save() {
    const isStored = await run(
      () =>
        attendanceService.updateAbsenceDetails(row.id, {
          excused: details.excused,
          description: details.description?.trim() || undefined,
        }),
      () => "ذخیره نشد — دوباره تلاش کن",
    );
    if (isStored) onSaved();
  }

  return (
    <form
      className="grid gap-3"
      onSubmit={(event) => {
        event.preventDefault();
        void save();
      }}
    >
      <AbsenceFields value={details} onChange={setDetails} />
      <div className="grid grid-cols-2 gap-2">
        <Button type="submit" busy={isBusy}>
          {isBusy ? "در حال ذخیره..." : "ذخیره"}
        </Button>
        <Button variant="secondary" disabled={isBusy} onClick={onCancel}>
          لغو
        </Button>
      </div>
      {error && <ActionError>{error}</ActionError>}
    </form>
  );
}
