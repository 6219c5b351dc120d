import type { ReactNode } from "react";
import { Button } from "@/shell/controls/button";
import { ChoiceDialog } from "@/shell/controls/choice-dialog";
import { ErrorBanner } from "@/shell/controls/error-banner";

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
  return (
    <ChoiceDialog open={open} title="نام تکراری" message={children} onCancel={onDismiss}>
      {error && <ErrorBanner>{error}</ErrorBanner>}
      <Button busy={isLoading} onClick={onConfirm}>
        {isLoading ? "در حال ذخیره..." : "ثبت به هر حال"}
      </Button>
      <Button variant="secondary" disabled={isLoading} onClick={onDismiss}>
        انصراف
      </Button>
    </ChoiceDialog>
  );
}
