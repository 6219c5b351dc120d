import { Button } from "@/shell/controls/button";
import { ChoiceDialog } from "@/shell/controls/choice-dialog";

interface RotatingOffConfirmDialogProps {
  open: boolean;
  message: string;
  isSaving: boolean;
  onConfirm: () => void;
  onCancel: () => void;
}

/** Asks before a week that holds lessons is dropped. */
export function RotatingOffConfirmDialog({
  open,
  message,
  isSaving,
  onConfirm,
  onCancel,
}: RotatingOffConfirmDialogProps) {
  return (
    <ChoiceDialog
      open={open}
      title="حذف برنامه‌ی هفته‌ی دیگر"
      message={message}
      onCancel={onCancel}
      showCloseButton={false}
    >
      <Button
        disabled={isSaving}
        onClick={onConfirm}
        className="bg-warning-tint text-warning-foreground active:bg-[color-mix(in_srgb,var(--warning-tint)_84%,var(--warning))]"
      >
        {isSaving ? "در حال ذخیره..." : "ادامه می‌دهم"}
      </Button>
      <Button variant="secondary" disabled={isSaving} onClick={onCancel}>
        انصراف
      </Button>
    </ChoiceDialog>
  );
}
