import { ErrorBanner } from "@/shell/controls/error-banner";
import { ListRow } from "@/shell/controls/list-row";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { formatDateShort } from "@/store/rules/dates";
import { BehaviorBadges } from "./behavior-badges";
import { NoStudentsState } from "./no-students-state";
import { StudentAvatar } from "./student-avatar";
import { useBehaviorReport } from "./use-behavior-report";

interface StudentPickerSheetProps {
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
    <ResponsiveSheet open={open} onClose={onClose} title={title} frameClassName="max-h-[75vh]">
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
