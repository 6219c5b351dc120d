import type { ReactNode } from "react";
import { useSheetClose } from "@/shell/controls/back-button";
import { Button } from "@/shell/controls/button";
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "@/shell/controls/dialog";
import { SaveError } from "./save-error";

interface DuplicateNameDialogProps {
  open: boolean;
  isLoading: boolean;
  error?: string;
  onConfirm: () => void;
  onDismiss: () => void;
  children: ReactNode;
}

/** Asks whether two students really share a name. */
export function DuplicateNameDialog({
  open,
  isLoading,
  error,
  onConfirm,
  onDismiss,
  children,
}: DuplicateNameDialogProps) {
  useSheetClose(open, onDismiss);
  return (
    <Dialog open={open} onOpenChange={(isOpen) => isOpen || onDismiss()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>نام تکراری</DialogTitle>
          <DialogDescription>{children}</DialogDescription>
        </DialogHeader>
        {error && <SaveError>{error}</SaveError>}
        <Button busy={isLoading} onClick={onConfirm}>
          {isLoading ? "در حال ذخیره..." : "ثبت به هر حال"}
        </Button>
        <Button variant="secondary" disabled={isLoading} onClick={onDismiss}>
          انصراف
        </Button>
      </DialogContent>
    </Dialog>
  );
}
