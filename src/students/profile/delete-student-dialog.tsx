import { Button } from "@/shell/controls/button";
import { ChoiceDialog } from "@/shell/controls/choice-dialog";
import { ActionError } from "@/shell/controls/field";
import type { Student } from "@/store/core/records";
import { fullNameOf } from "@/store/rules/student-names";
import { useDeleteStudent } from "./profile-writes";

interface DeleteStudentDialogProps {
  open: boolean;
  student: Student;
  onDeleted: () => void;
  onClose: () => void;
}

export function DeleteStudentDialog({ open, ...answers }: DeleteStudentDialogProps) {
  const { student, onClose } = answers;
  return (
    <ChoiceDialog
      open={open}
      title="حذف دانش‌آموز"
      message={`آیا از حذف «${fullNameOf(student)}» اطمینان دارید؟ این عملیات قابل بازگشت است.`}
      onCancel={onClose}
    >
      <Answers {...answers} />
    </ChoiceDialog>
  );
}

function Answers({ student, onDeleted, onClose }: Omit<DeleteStudentDialogProps, "open">) {
  const { remove, isLoading, error } = useDeleteStudent();

  async function confirm() {
    if (await remove(student.id)) onDeleted();
  }

  return (
    <>
      {error && <ActionError>{error}</ActionError>}
      <Button variant="destructive" size="lg" busy={isLoading} onClick={confirm}>
        {isLoading ? "در حال حذف..." : "بله، حذف شود"}
      </Button>
      <Button variant="secondary" size="lg" disabled={isLoading} onClick={onClose}>
        انصراف
      </Button>
    </>
  );
}
