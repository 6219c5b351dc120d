import { type AbsenceDetails, attendanceService } from "@/roster/attendance-service";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { useWrite } from "@/shell/use-write";
import { AbsenceFields } from "@/students/attendance/absence-fields";

interface AbsenceDetailsFormProps {
  absenceId: string;
  details: AbsenceDetails;
  onChange: (details: AbsenceDetails) => void;
  onSaved: () => void;
  onCancel: () => void;
}

/** Whether an absence was excused and why, in its place in the list. */
export function AbsenceDetailsForm(props: AbsenceDetailsFormProps) {
  const { absenceId, details, onChange, onSaved, onCancel } = props;
  const { isBusy, error, run } = useWrite();

  async function save() {
    const isStored = await run(
      () =>
        attendanceService.updateAbsenceDetails(absenceId, {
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
