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
      <ul className="rows row-columns [--rule-start:64px]">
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
