import { ChevronLeft, ChevronRight, ChevronsLeft, ChevronsRight, type LucideIcon } from "lucide-react";
import { adjacentChapterIndex, type TopicQueueItem } from "@/lessons/topic-queue";
import { Button } from "@/shell/controls/button";
import { toPersianDigits } from "@/store/rules/digits";

interface TopicNavigatorProps {
  queue: readonly TopicQueueItem[];
  index: number;
  onMove: (item: TopicQueueItem) => void;
}

/** Leafs through the topics of a subject, one by one or by chapters. */
export function TopicNavigator({ queue, index, onMove }: TopicNavigatorProps) {
  const shown = queue[index];
  const moveTo = (place: number) => {
    const item = queue[place];
    return item && (() => onMove(item));
  };
  return (
    <div className="flex min-h-12 items-center justify-between gap-1 rounded-md bg-muted px-1">
      <Step Icon={ChevronsRight} label="فصل قبلی" onPress={moveTo(adjacentChapterIndex(queue, index, -1))} />
      <Step Icon={ChevronRight} label="مبحث قبلی" onPress={moveTo(index - 1)} />
      <div
        aria-live="polite"
        className="grid justify-items-center gap-1 py-1 text-center font-semibold text-sm"
      >
        {shown && shown.content.pageStart > 0 && `صفحه‌ی ${toPersianDigits(shown.content.pageStart)}`}
        {shown?.status === "taught" && <span className="badge badge-success">تدریس شده</span>}
        {shown?.status === "deferred" && (
          <span className="badge badge-warning whitespace-normal rounded-md">در انتظار تدریس (تعویق)</span>
        )}
      </div>
      <Step Icon={ChevronLeft} label="مبحث بعدی" onPress={moveTo(index + 1)} />
      <Step Icon={ChevronsLeft} label="فصل بعدی" onPress={moveTo(adjacentChapterIndex(queue, index, 1))} />
    </div>
  );
}

interface StepProps {
  Icon: LucideIcon;
  label: string;
  /** Absent where there is nothing further. */
  onPress: (() => void) | undefined;
}

function Step({ Icon, label, onPress }: StepProps) {
  return (
    <Button
      variant="ghost"
      size="icon"
      aria-label={label}
      title={label}
      disabled={!onPress}
      onClick={onPress}
    >
      <Icon />
    </Button>
  );
}
