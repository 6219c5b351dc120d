import { attendanceService } from "@/roster/attendance-service";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { Button } from "@/shell/controls/button";
import { ChoiceDialog } from "@/shell/controls/choice-dialog";
import { ActionError } from "@/shell/controls/field";
import { useWrite } from "@/shell/use-write";
import { formatDateFull } from "@/store/rules/dates";

interface DeleteAttendanceDayDialogProps {
  /** Undefined while the dialog is closed. */
  date: string | undefined;
  onClose: () => void;
}

export function DeleteAttendanceDayDialog({ date, onClose }: DeleteAttendanceDayDialogProps) {
  return (
    <ChoiceDialog
      open={date !== undefined}
      title="حذف حضور و غیاب این روز"
      message={
        date &&
        `تمام حضور و غیاب این روز حذف می‌شود (${formatDateFull(date)}). اگر همان روز را دوباره ثبت کنی، از نو شروع می‌شود.`
      }
      onCancel={onClose}
    >
      {date && <Answers key={date} date={date} onClose={onClose} />}
    </ChoiceDialog>
  );
}

function Answers({ date, onClose }: { date: string; onClose: () => void }) {
  const { isBusy, error, run } = useWrite();

  async function remove() {
    const classroomId = await getActiveClassroomId();
    if (!classroomId) return;
    const isDeleted = await run(
      () => attendanceService.deleteDaySession(classroomId, date),
      () => "خطا در حذف حضور و غیاب این روز",
    );
    if (isDeleted) onClose();
  }

  return (
    <>
      {error && <ActionError>{error}</ActionError>}
      <Button variant="destructive" size="lg" busy={isBusy} onClick={remove}>
        {isBusy ? "در حال حذف..." : "بله، حذف شود"}
      </Button>
      <Button variant="secondary" size="lg" disabled={isBusy} onClick={onClose}>
        انصراف
      </Button>
    </>
  );
}
