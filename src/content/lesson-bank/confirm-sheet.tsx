import { Button } from "@/shell/controls/button";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";

interface ConfirmSheetProps {
  open: boolean;
  title: string;
  body: string;
  confirmLabel: string;
  danger?: boolean;
  onConfirm: () => void;
  /** Also when the sheet is closed in any other way. */
  onCancel: () => void;
  extraAction?: { label: string; onClick: () => void };
}

export function ConfirmSheet(props: ConfirmSheetProps) {
  const { open, title, body, confirmLabel, danger = false, onConfirm, onCancel, extraAction } = props;
  return (
    <ResponsiveSheet open={open} title={title} onClose={onCancel}>
      <div className="grid gap-2.5">
        <p className="wrap-anywhere px-1 pb-1.5">{body}</p>
        <Button
          onClick={onConfirm}
          className={danger ? "bg-warning-tint text-warning-foreground" : undefined}
        >
          {confirmLabel}
        </Button>
        {extraAction && (
          <Button variant="outline" onClick={extraAction.onClick}>
            {extraAction.label}
          </Button>
        )}
        <Button variant="secondary" onClick={onCancel}>
          انصراف
        </Button>
      </div>
    </ResponsiveSheet>
  );
}
