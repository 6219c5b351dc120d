import type { ReactNode } from "react";
import { cn } from "@/shell/controls/cn";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { ListRow } from "@/shell/controls/list-row";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { formatDateShort } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import type { BehaviorReportRow } from "./behavior-report";
import { NoStudentsState } from "./no-students-state";
import { StudentAvatar } from "./student-avatar";
import { useBehaviorReport } from "./use-behavior-report";

export interface StudentPickerSheetProps {
  open: boolean;
  title?: string;
  onClose: () => void;
  /** The caller closes the sheet. */
  onSelect: (studentId: string, studentName: string) => void;
}

/** Picks one student of the active classroom; whoever most needs attention stands first. */
export function StudentPickerSheet({
  open,
  title = "انتخاب دانش‌آموز",
  onClose,
  onSelect,
}: StudentPickerSheetProps) {
  return (
    <ResponsiveSheet open={open} onClose={onClose} title={title} frameClassName="max-h-[75dvh]">
      <PickerList onSelect={onSelect} />
    </ResponsiveSheet>
  );
}

function PickerList({ onSelect }: Pick<StudentPickerSheetProps, "onSelect">) {
  const { items, isLoading, error } = useBehaviorReport();
  const students = items.filter((item) => item.isActive);
  return (
    <>
      {error && <ErrorBanner>{error}</ErrorBanner>}
      {isLoading && <p className="py-6 text-center text-muted-foreground">در حال بارگذاری...</p>}
      {!isLoading && !error && students.length === 0 && <NoStudentsState />}
      <ol className="rows -mx-4 [--rule-start:56px]">
        {students.map((student, place) => (
          <ListRow
            key={student.studentId}
            mark={<StudentAvatar size="sm" displayNumber={String(place + 1)} />}
            title={student.studentName}
            detail={student.lastEventDate && `آخرین رویداد: ${formatDateShort(student.lastEventDate)}`}
            end={<BehaviorBadges {...student} />}
            onClick={() => onSelect(student.studentId, student.studentName)}
          />
        ))}
      </ol>
    </>
  );
}

function BehaviorBadges({ positiveCount, negativeCount, noteCount }: BehaviorReportRow) {
  if (positiveCount + negativeCount + noteCount === 0) {
    return <span className="text-muted-foreground text-xs">ثبتی نشده</span>;
  }
  return (
    <span className="flex gap-1">
      {positiveCount > 0 && <Badge className="badge-success">+{toPersianDigits(positiveCount)}</Badge>}
      {negativeCount > 0 && <Badge className="badge-destructive">-{toPersianDigits(negativeCount)}</Badge>}
      {noteCount > 0 && <span className="badge">{toPersianDigits(noteCount)} یادداشت</span>}
    </span>
  );
}

function Badge({ className, children }: { className: string; children: ReactNode }) {
  return (
    <bdi dir="ltr" className={cn("badge", className)}>
      {children}
    </bdi>
  );
}
