import { useState } from "react";
import { useSheetClose } from "@/shell/controls/back-button";
import { Button } from "@/shell/controls/button";
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "@/shell/controls/dialog";
import { ActionError } from "@/shell/controls/field";
import type { Refusal } from "./profile-writes";

interface DeleteStudentDialogProps {
  open: boolean;
  fullName: string;
  isDeleting: boolean;
  onConfirm: () => Promise<Refusal>;
  onClose: () => void;
}

export function DeleteStudentDialog({ open, fullName, onClose, ...answers }: DeleteStudentDialogProps) {
  useSheetClose(open, onClose);
  return (
    <Dialog open={open} onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>حذف دانش‌آموز</DialogTitle>
          <DialogDescription>
            آیا از حذف «{fullName}» اطمینان دارید؟ این عملیات قابل بازگشت است.
          </DialogDescription>
        </DialogHeader>
        <Answers onClose={onClose} {...answers} />
      </DialogContent>
    </Dialog>
  );
}

function Answers({
  isDeleting,
  onConfirm,
  onClose,
}: Pick<DeleteStudentDialogProps, "isDeleting" | "onConfirm" | "onClose">) {
  const [refusal, setRefusal] = useState<Refusal>();
  return (
    <>
      {refusal && <ActionError>{refusal}</ActionError>}
      <Button
        variant="destructive"
        size="lg"
        busy={isDeleting}
        onClick={async () => setRefusal(await onConfirm())}
      >
        {isDeleting ? "در حال حذف..." : "بله، حذف شود"}
      </Button>
      <Button variant="secondary" size="lg" disabled={isDeleting} onClick={onClose}>
        انصراف
      </Button>
    </>
  );
}
