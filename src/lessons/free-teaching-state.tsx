import { BookX, Check } from "lucide-react";
import { Button } from "@/shell/controls/button";
import { EmptyState } from "@/shell/controls/empty-state";

export const NO_CONTENT_FOR_GRADE_TITLE = "برای این پایه هنوز محتوایی نیست";

interface FreeTeachingStateProps {
  recordedToday: boolean;
  busy: boolean;
  onRecord: () => void;
}

/** Stands in a lesson of a grade without topics: it can be recorded all the same. */
export function FreeTeachingState({ recordedToday, busy, onRecord }: FreeTeachingStateProps) {
  return (
    <div role="status">
      <EmptyState
        compact
        icon={BookX}
        tone="sun"
        title={NO_CONTENT_FOR_GRADE_TITLE}
        description="سرفصل و طرح درس متوسطه هنوز منتشر نشده؛ پس «مبحث بعدی» و بودجه‌بندی برای این درس خاموش است. تدریس امروز را بی مبحث ثبت کن تا در گزارش‌ها بیاید."
      >
        {recordedToday ? (
          <span className="badge badge-success mt-3">
            <Check aria-hidden className="size-4" />
            تدریس امروز ثبت شد
          </span>
        ) : (
          <Button className="mt-3" busy={busy} onClick={onRecord}>
            <Check aria-hidden />
            {busy ? "در حال ثبت..." : "ثبت تدریس امروز"}
          </Button>
        )}
      </EmptyState>
    </div>
  );
}
