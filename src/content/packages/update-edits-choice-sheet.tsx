import { cn } from "@/shell/controls/cn";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { toPersianDigits } from "@/store/rules/digits";
import type { EditsChoice } from "./update-section";

interface UpdateEditsChoiceSheetProps {
  open: boolean;
  editedCount: number;
  onClose: () => void;
  onChoose: (choice: EditsChoice) => void;
}

/** Asks what becomes of her edits before a section is updated. */
export function UpdateEditsChoiceSheet({
  open,
  editedCount,
  onClose,
  onChoose,
}: UpdateEditsChoiceSheetProps) {
  return (
    <ResponsiveSheet open={open} onClose={onClose} title="به‌روزرسانی این بخش">
      <div className="grid gap-3">
        <p className="px-1">
          در این بخش <b>{toPersianDigits(editedCount)} مبحث</b> را خودت ویرایش کرده‌ای. می‌خواهی هنگام
          به‌روزرسانی با ویرایش‌هایت چه شود؟
        </p>
        <Choice
          title="ویرایش‌های من بمونه"
          text="بقیه‌ی مباحث تازه می‌شود؛ کارهایی که خودت روی طرح درس انجام داده‌ای سر جایش می‌ماند."
          onClick={() => onChoose("keepEdits")}
        />
        <Choice
          title="همه آپدیت بشن"
          text="ویرایش‌های این مباحث با نسخه‌ی تازه‌ی سرور جایگزین می‌شود. این کار برگشت‌پذیر نیست."
          className="bg-warning-tint text-warning-foreground"
          onClick={() => onChoose("overwriteAll")}
        />
      </div>
    </ResponsiveSheet>
  );
}

interface ChoiceProps {
  title: string;
  text: string;
  className?: string;
  onClick: () => void;
}

function Choice({ title, text, className, onClick }: ChoiceProps) {
  return (
    <button
      type="button"
      onClick={onClick}
      className={cn("option press grid w-full gap-0.5 px-4 py-3 text-start", className)}
    >
      <b>{title}</b>
      <span className="text-sm">{text}</span>
    </button>
  );
}
