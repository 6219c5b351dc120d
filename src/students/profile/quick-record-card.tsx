import { HandHeart, type LucideIcon, Send, StickyNote, ThumbsDown, ThumbsUp } from "lucide-react";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { ActionError } from "@/shell/controls/field";
import { SectionHeading } from "@/shell/controls/section-heading";
import { useBehaviorPoints } from "./profile-writes";

interface QuickRecordCardProps {
  studentId: string;
  onOpenNoteSheet: () => void;
  onOpenMeetingSheet: () => void;
  onOpenMessageSheet: () => void;
}

/** What a teacher records in passing: a point with one tap, a note or a meeting with two. */
export function QuickRecordCard({
  studentId,
  onOpenNoteSheet,
  onOpenMeetingSheet,
  onOpenMessageSheet,
}: QuickRecordCardProps) {
  const { isSubmitting, error, addPositive, addNegative } = useBehaviorPoints(studentId);
  return (
    <section className="grid gap-2">
      <SectionHeading>ثبت سریع</SectionHeading>
      <div className="grid grid-cols-2 gap-2">
        <PointButton
          icon={ThumbsUp}
          isDisabled={isSubmitting}
          className="bg-success-tint text-success-foreground active:bg-[color-mix(in_srgb,var(--success-tint)_84%,var(--success))]"
          onClick={() => void addPositive()}
        >
          امتیاز مثبت
        </PointButton>
        <PointButton icon={ThumbsDown} isDisabled={isSubmitting} onClick={() => void addNegative()}>
          امتیاز منفی
        </PointButton>
      </div>
      {error && <ActionError>{error}</ActionError>}
      <div className="card tiles *:min-h-21">
        <button type="button" onClick={onOpenNoteSheet}>
          <StickyNote aria-hidden />
          یادداشت جدید
        </button>
        <button type="button" onClick={onOpenMeetingSheet}>
          <HandHeart aria-hidden />
          جلسه با اولیا
        </button>
        <button type="button" onClick={onOpenMessageSheet}>
          <Send aria-hidden />
          پیام به والدین
        </button>
      </div>
    </section>
  );
}

interface PointButtonProps {
  icon: LucideIcon;
  isDisabled: boolean;
  className?: string;
  onClick: () => void;
  children: string;
}

function PointButton({ icon: Icon, isDisabled, className, onClick, children }: PointButtonProps) {
  return (
    <Button
      variant="destructive"
      size="lg"
      // Disabled in earnest it would lose the keyboard's focus; paled it would flicker at every point.
      aria-disabled={isDisabled}
      className={cn("px-3 text-base aria-disabled:opacity-100", className)}
      onClick={onClick}
    >
      <Icon aria-hidden />
      {children}
    </Button>
  );
}
