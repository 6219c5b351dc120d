import { useState } from "react";
import { useSheetClose } from "@/shell/controls/back-button";
import { Button } from "@/shell/controls/button";
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "@/shell/controls/dialog";
import { FieldError } from "@/shell/controls/field";
import type { Refusal } from "./profile-writes";

interface DeleteStudentDialogProps {
  open: boolean;
  fullName: string;
  isDeleting: boolean;
  onConfirm: () => Promise<Refusal>;
  onClose: () => void;
}

export function DeleteStudentDialog(props: DeleteStudentDialogProps) {
  const { open, fullName, isDeleting, onConfirm, onClose } = props;
  const [refusal, setRefusal] = useState<Refusal>();

  function close() {
    setRefusal(undefined);
    onClose();
  }
  useSheetClose(open, close);

  return (
    <Dialog open={open} onOpenChange={(isOpen) => !isOpen && close()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>حذف دانش‌آموز</DialogTitle>
          <DialogDescription>
            آیا از حذف «{fullName}» اطمینان دارید؟ این عملیات قابل بازگشت است.
          </DialogDescription>
        </DialogHeader>
        {refusal && (
          <div role="alert">
            <FieldError>{refusal}</FieldError>
          </div>
        )}
        <Button
          variant="destructive"
          size="lg"
          busy={isDeleting}
          onClick={async () => setRefusal(await onConfirm())}
        >
          {isDeleting ? "در حال حذف..." : "بله، حذف شود"}
        </Button>
        <Button variant="secondary" size="lg" disabled={isDeleting} onClick={close}>
          انصراف
        </Button>
      </DialogContent>
    </Dialog>
  );
}
