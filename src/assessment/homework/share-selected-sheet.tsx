import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { toPersianDigits } from "@/store/rules/digits";
import type { HomeworkWithSubject } from "../homework-service";
import { selectionText } from "./homework-texts";
import { ShareTextPanel } from "./share-text-panel";

interface ShareSelectedSheetProps {
  open: boolean;
  items: readonly HomeworkWithSubject[];
  onClose: () => void;
}

export function ShareSelectedSheet({ open, items, onClose }: ShareSelectedSheetProps) {
  return (
    <ResponsiveSheet open={open} onClose={onClose} title="ارسال به شاد" bodyClassName="grid gap-3">
      <p className="text-muted-foreground text-sm">تکالیف انتخاب‌شده: {toPersianDigits(items.length)}</p>
      <ShareTextPanel text={selectionText(items)} copyLabel="کپی" />
    </ResponsiveSheet>
  );
}
