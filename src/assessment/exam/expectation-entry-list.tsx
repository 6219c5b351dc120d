import { Check } from "lucide-react";
import { memo } from "react";
import { StudentAvatar } from "@/roster/student-avatar";
import type { PerformanceLevel, Student } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { fullNameOf } from "@/store/rules/student-names";
import type { ExpectationLevels, ExpectationRow } from "../expectation-table";
import { LevelButtons } from "../student-question-row";
import { topicLabel } from "./exam-scope";

type OnLevel = (studentId: string, key: string, level: PerformanceLevel | null) => void;

interface ExpectationEntryListProps {
  expectations: readonly ExpectationRow[];
  students: readonly Student[];
  ratings: ReadonlyMap<string, ExpectationLevels>;
  completedStudentIds: ReadonlySet<string>;
  onLevel: OnLevel;
}

/** Each student with a level for each of the lessons' objectives. */
export function ExpectationEntryList({
  expectations,
  students,
  ratings,
  completedStudentIds,
  onLevel,
}: ExpectationEntryListProps) {
  if (expectations.length === 0) return null;
  return (
    <>
      <section className="card grid gap-1 p-4">
        <h2 className="font-bold">انتظارهای این ارزشیابی ({toPersianDigits(expectations.length)} هدف):</h2>
        <p className="wrap-anywhere text-muted-foreground text-sm">
          {[...new Set(expectations.map(topicLabel))].join(" · ")}
        </p>
      </section>
      <ol className="grid gap-3">
        {students.map((student, place) => (
          <StudentTable
            key={student.id}
            student={student}
            place={place + 1}
            expectations={expectations}
            levels={ratings.get(student.id)}
            isComplete={completedStudentIds.has(student.id)}
            onLevel={onLevel}
          />
        ))}
      </ol>
    </>
  );
}

interface StudentTableProps {
  student: Student;
  place: number;
  expectations: readonly ExpectationRow[];
  levels: ExpectationLevels | undefined;
  isComplete: boolean;
  onLevel: OnLevel;
}

/** Only the student who was touched is drawn anew. */
const StudentTable = memo(function StudentTable({
  student,
  place,
  expectations,
  levels,
  isComplete,
  onLevel,
}: StudentTableProps) {
  const name = fullNameOf(student);
  return (
    <li className="card px-4 py-3 [contain-intrinsic-height:auto_36rem] [content-visibility:auto]">
      <div className="flex items-center gap-2.5">
        <StudentAvatar size="sm" displayNumber={String(place)} />
        <h3 className="wrap-anywhere min-w-0 flex-1 font-bold">{name}</h3>
        {isComplete && (
          <span role="img" aria-label="جدول این دانش‌آموز کامل شد" className="badge badge-success">
            <Check aria-hidden className="size-3.5" />
            کامل
          </span>
        )}
      </div>
      <ol className="grid gap-3 pt-2 lg:grid-cols-2 lg:gap-x-6">
        {expectations.map(({ key, text }, row) => (
          <li key={key} className="grid grid-rows-[1fr_auto] gap-1.5">
            <p className="wrap-anywhere line-clamp-2 text-sm">
              {toPersianDigits(row + 1)}. {text}
            </p>
            <LevelButtons
              isOneOfMany
              label={`${name} — انتظار ${toPersianDigits(row + 1)}`}
              level={levels?.[key] ?? null}
              onLevel={(level) => onLevel(student.id, key, level)}
            />
          </li>
        ))}
      </ol>
    </li>
  );
});
