import type { ComponentProps, ReactNode } from "react";
import { useSheetClose } from "./back-button";
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "./dialog";

interface ChoiceDialogProps extends Omit<ComponentProps<typeof DialogContent>, "title"> {
  open: boolean;
  title: string;
  message: ReactNode;
  onCancel: () => void;
  /** The buttons, one over the other, and what the teacher should see before she presses one. */
  children: ReactNode;
}

/** A question and its answers. Whoever closes it has said no. */
export function ChoiceDialog({ open, title, message, onCancel, children, ...rest }: ChoiceDialogProps) {
  useSheetClose(open, onCancel);
  return (
    <Dialog open={open} onOpenChange={(isOpen) => !isOpen && onCancel()}>
      <DialogContent {...rest}>
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription>{message}</DialogDescription>
        </DialogHeader>
        {children}
      </DialogContent>
    </Dialog>
  );
}
