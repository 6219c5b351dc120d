import type { ReactNode } from "react";
import { useSheetClose } from "@/shell/controls/back-button";
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "@/shell/controls/dialog";

interface ChoiceDialogProps {
  open: boolean;
  title: string;
  message: string;
  onCancel: () => void;
  /** The buttons, one over the other. */
  children: ReactNode;
}

/** A question that only its own buttons answer. */
export function ChoiceDialog({ open, title, message, onCancel, children }: ChoiceDialogProps) {
  useSheetClose(open, onCancel);
  return (
    <Dialog open={open} onOpenChange={(isOpen) => !isOpen && onCancel()}>
      <DialogContent showCloseButton={false}>
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription>{message}</DialogDescription>
        </DialogHeader>
        <div className="grid gap-2">{children}</div>
      </DialogContent>
    </Dialog>
  );
}
