import { Button } from "@/shell/controls/button";
import { ChoiceDialog } from "@/shell/controls/choice-dialog";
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
export function BulkPointDialog({
  targetCount,
  pointTag,
  reason,
  isBusy,
  onConfirm,
  onCancel,
}: BulkPointDialogProps) {
  const cancel = () => !isBusy && onCancel();
  return (
    <ChoiceDialog
      open={targetCount !== undefined}
      title="ثبت دسته‌جمعی"
      message={
        targetCount
          ? `به ${toPersianDigits(targetCount)} دانش‌آموز ${pointTag} ${reason ? `با دلیل «${reason}»` : "بی دلیل"} ثبت شود؟ غایبان امروز و دانش‌آموزان غیرفعال جدا می‌مانند.`
          : "امروز دانش‌آموز حاضری برای ثبت نیست."
      }
      onCancel={cancel}
      showCloseButton={false}
      data-portal-sheet-body="true"
    >
      <Button busy={isBusy} disabled={targetCount === 0} onClick={onConfirm}>
        {isBusy ? "در حال ثبت…" : "ثبت برای همه"}
      </Button>
      <Button variant="secondary" disabled={isBusy} onClick={cancel}>
        انصراف
      </Button>
    </ChoiceDialog>
  );
}
