import { useSheetClose } from "@/shell/controls/back-button";
import { Button } from "@/shell/controls/button";
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "@/shell/controls/dialog";
import { useLastOpen } from "@/shell/controls/use-last-open";
import { toPersianDigits } from "@/store/rules/digits";

interface BulkPointDialogProps {
  /** The dialog is open while there is a count. */
  targetCount: number | undefined;
  pointTag: string;
  reason: string | undefined;
  isBusy: boolean;
  onConfirm: () => void;
  onCancel: () => void;
}

/** Asks before everybody present gets a point. */
export function BulkPointDialog({ isBusy, onConfirm, onCancel, ...asked }: BulkPointDialogProps) {
  const isOpen = asked.targetCount !== undefined;
  const { targetCount = 0, pointTag, reason } = useLastOpen(isOpen, asked);
  const cancel = () => !isBusy && onCancel();
  useSheetClose(isOpen, cancel);
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && cancel()}>
      <DialogContent showCloseButton={false} data-portal-sheet-body="true">
        <DialogHeader>
          <DialogTitle>ثبت دسته‌جمعی</DialogTitle>
          <DialogDescription>
            {targetCount > 0
              ? `به ${toPersianDigits(targetCount)} دانش‌آموز ${pointTag} ${reason ? `با دلیل «${reason}»` : "بی دلیل"} ثبت شود؟ غایبان امروز و دانش‌آموزان غیرفعال جدا می‌مانند.`
              : "امروز دانش‌آموز حاضری برای ثبت نیست."}
          </DialogDescription>
        </DialogHeader>
        <div className="grid gap-2">
          <Button busy={isBusy} disabled={targetCount === 0} onClick={onConfirm}>
            {isBusy ? "در حال ثبت…" : "ثبت برای همه"}
          </Button>
          <Button variant="secondary" disabled={isBusy} onClick={cancel}>
            انصراف
          </Button>
        </div>
      </DialogContent>
    </Dialog>
  );
}
