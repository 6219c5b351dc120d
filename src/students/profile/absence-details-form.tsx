import { type AbsenceDetails, attendanceService } from "@/roster/attendance-service";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { useWrite } from "@/shell/use-write";
import type { Attendance } from "@/store/core/records";
import { AbsenceFields, answerOnTopOf } from "@/students/attendance/absence-fields";

interface AbsenceDetailsFormProps {
  /** As it is stored by now. */
  row: Attendance;
  /** What the form began with. */
  opened: AbsenceDetails;
  details: AbsenceDetails;
  onChange: (details: AbsenceDetails) => void;
  onSaved: () => void;
  onCancel: () => void;
}

/** Whether an absence was excused and why, in its place in the list. */
export function AbsenceDetailsForm(props: AbsenceDetailsFormProps) {
  const { row, opened, details, onChange, onSaved, onCancel } = props;
  const { isBusy, error, run } = useWrite();

  async function save() {
    const isStored = await run(
      () => attendanceService.updateAbsenceDetails(row.id, answerOnTopOf(row, opened, details)),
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
      <AbsenceFields value={details} onChange={onChange} />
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
