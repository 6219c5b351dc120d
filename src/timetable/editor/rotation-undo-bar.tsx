import { Undo2 } from "lucide-react";
import { Button } from "@/shell/controls/button";

interface RotationUndoBarProps {
  isOffered: boolean;
  disabled?: boolean;
  onUndo: () => void;
}

/** Offers the dropped week back after alternating weeks were switched off. */
export function RotationUndoBar({ isOffered, disabled, onUndo }: RotationUndoBarProps) {
  return (
    <div role="status" className="w-full empty:absolute">
      {isOffered && (
        <div className="flex items-center gap-2 rounded-md bg-toast py-1.5 ps-4 pe-1.5 text-toast-foreground">
          <p className="flex-1 font-medium text-sm">برنامه‌ی هفته‌ی دیگر حذف شد — برگرداندن ممکن است.</p>
          <Button variant="quiet" size="sm" disabled={disabled} onClick={onUndo}>
            <Undo2 size={16} />
            برگرداندن
          </Button>
        </div>
      )}
    </div>
  );
}
