import { Lock, NotebookText } from "lucide-react";
import { Link } from "wouter";
import { PLAN_UNPUBLISHED } from "@/content/model/plan-labels";
import { linkTo } from "@/shell/addresses";
import { useSheetClose } from "@/shell/controls/back-button";
import { EmptyState, emptyStateActionClass } from "@/shell/controls/empty-state";
import { Sheet, SheetContent, SheetHeader, SheetTitle } from "@/shell/controls/sheet";
import type { LessonContent } from "@/store/core/records";
import { toPersianDigits, toPersianText } from "@/store/rules/digits";

interface PlanNotDownloadedSheetProps {
  open: boolean;
  topic: LessonContent;
  onClose: () => void;
}

export function PlanNotDownloadedSheet({ open, topic, onClose }: PlanNotDownloadedSheetProps) {
  useSheetClose(open, onClose);
  return (
    <Sheet open={open} onOpenChange={(isOpen) => isOpen || onClose()}>
      <SheetContent side="bottom">
        <SheetHeader>
          <SheetTitle>{toPersianText(topic.topic)}</SheetTitle>
        </SheetHeader>
        {topic.isPlanPublished === false ? (
          <EmptyState
            icon={NotebookText}
            title={PLAN_UNPUBLISHED}
            description="ثبت تدریس بدون آن هم ممکن است"
          />
        ) : (
          <EmptyState
            icon={Lock}
            tone="sun"
            title="طرح درس این مبحث هنوز دانلود نشده"
            description={`این مبحث در بخش ${toPersianDigits(topic.section)} سال تحصیلی است`}
          >
            <Link href={linkTo("/content-library")} className={emptyStateActionClass}>
              رفتن به محتوای طرح درس
            </Link>
          </EmptyState>
        )}
      </SheetContent>
    </Sheet>
  );
}
