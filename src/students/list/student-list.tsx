import { memo } from "react";
import type { Student } from "@/store/core/records";
import { StudentRow, type StudentRowProps } from "./student-row";
import type { StudentAttendanceStat, StudentHint } from "./students-page-data";

type Shared = "classroom" | "statMode" | "today" | "selectMode";
type Actions = "onOpenAbsences" | "onToggleSelect" | "onStartSelection";

interface StudentListProps extends Pick<StudentRowProps, Shared | Actions> {
  /** In the order in which they are shown. */
  students: readonly Student[];
  contextMap: ReadonlyMap<string, StudentHint>;
  statsMap: ReadonlyMap<string, StudentAttendanceStat>;
  selectedIds: ReadonlySet<string>;
}

export const StudentList = memo(function StudentList({
  students,
  contextMap,
  statsMap,
  selectedIds,
  ...rest
}: StudentListProps) {
  return (
    <div className="card overflow-clip">
      {/* The clip takes away the hairline over the second column. */}
      <ul className="rows [--rule-start:64px] [clip-path:inset(1px_0_0)] lg:columns-2 lg:gap-0 lg:*:break-inside-avoid">
        {students.map((student, index) => (
          <StudentRow
            key={student.id}
            student={student}
            displayNumber={index + 1}
            context={contextMap.get(student.id)}
            attendanceStat={statsMap.get(student.id)}
            selected={selectedIds.has(student.id)}
            {...rest}
          />
        ))}
      </ul>
    </div>
  );
});
