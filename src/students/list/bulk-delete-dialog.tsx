import { Button } from "@/shell/controls/button";
import { ChoiceDialog } from "@/shell/controls/choice-dialog";
import type { Student } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { fullNameOf } from "@/store/rules/student-names";

const SHOWN_NAMES = 5;

interface BulkDeleteDialogProps {
  open: boolean;
  students: readonly Student[];
  isLoading: boolean;
  onConfirm: () => void;
  onClose: () => void;
}

export function BulkDeleteDialog({ open, students, isLoading, onConfirm, onClose }: BulkDeleteDialogProps) {
  const count = toPersianDigits(students.length);
  const more = students.length - SHOWN_NAMES;
  return (
    <ChoiceDialog
      open={open}
      title={`حذف ${count} دانش‌آموز`}
      message="این عملیات قابل بازگشت است از طریق پشتیبان‌گیری."
      onCancel={onClose}
    >
      <ul className="wrap-anywhere grid">
        {students.slice(0, SHOWN_NAMES).map((student) => (
          <li key={student.id}>{fullNameOf(student)}</li>
        ))}
        {more > 0 && <li className="text-muted-foreground">و {toPersianDigits(more)} نفر دیگر</li>}
      </ul>
      <Button
        variant="destructive"
        busy={isLoading}
        disabled={isLoading || students.length === 0}
        onClick={onConfirm}
      >
        {isLoading ? "در حال حذف..." : `بله، ${count} نفر حذف شود`}
      </Button>
      <Button variant="secondary" disabled={isLoading} onClick={onClose}>
        انصراف
      </Button>
    </ChoiceDialog>
  );
}
