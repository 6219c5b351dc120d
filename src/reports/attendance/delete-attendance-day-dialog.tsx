import { attendanceService } from "@/roster/attendance-service";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { useSheetClose } from "@/shell/controls/back-button";
import { Button } from "@/shell/controls/button";
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "@/shell/controls/dialog";
import { ActionError } from "@/shell/controls/field";
import { useWrite } from "@/shell/use-write";
import { formatDateFull } from "@/store/rules/dates";

interface DeleteAttendanceDayDialogProps {
  /** Undefined while the dialog is closed. */
  date: string | undefined;
  onClose: () => void;
}

export function DeleteAttendanceDayDialog({ date, onClose }: DeleteAttendanceDayDialogProps) {
  const isOpen = date !== undefined;
  useSheetClose(isOpen, onClose);
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <DialogContent>
        {date !== undefined && <DeleteQuestion key={date} date={date} onClose={onClose} />}
      </DialogContent>
    </Dialog>
  );
}

function DeleteQuestion({ date, onClose }: { date: string; onClose: () => void }) {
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
      <DialogHeader>
        <DialogTitle>حذف حضور و غیاب این روز</DialogTitle>
        <DialogDescription>
          تمام حضور و غیاب این روز حذف می‌شود ({formatDateFull(date)}). اگر همان روز را دوباره ثبت کنی، از نو
          شروع می‌شود.
        </DialogDescription>
      </DialogHeader>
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
