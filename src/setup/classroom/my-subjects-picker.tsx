import { Check } from "lucide-react";
import { useEffect, useId, useState } from "react";
import { FieldError, labelClass } from "@/shell/controls/field";
import type { Branch, Subject } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { gradeHasBranches, isSecondaryGrade } from "@/store/rules/grades";
import { gradeSubjectsOf } from "@/store/rules/subject-filters";
import { formatSessionsFa, getRequiredSessions } from "@/timetable/model/weekly-hours";

interface MySubjectsPickerProps {
  /** 0 while none is chosen. */
  grade: number;
  branch: Branch | undefined;
  value: readonly string[];
  onChange: (subjectIds: string[]) => void;
  error?: string;
}

/** The subjects that this teacher teaches in a classroom. */
export function MySubjectsPicker({ grade, branch, value, onChange, error }: MySubjectsPickerProps) {
  const id = useId();
  const subjects = useGradeSubjects(grade, branch);
  if (!grade) return null;
  if (gradeHasBranches(grade) && !branch) {
    return <p className="text-muted-foreground text-sm">اول رشته را انتخاب کن تا درس‌هایش بیاید.</p>;
  }

  function toggle(subjectId: string) {
    const chosen = new Set(value);
    if (!chosen.delete(subjectId)) chosen.add(subjectId);
    onChange(subjects.filter((subject) => chosen.has(subject.id)).map((subject) => subject.id));
  }

  return (
    <fieldset
      aria-labelledby={id}
      aria-describedby={error ? `${id}-hint ${id}-error` : `${id}-hint`}
      className="grid min-w-0 gap-1.5"
    >
      <span id={id} className={labelClass}>
        درس‌های من در این کلاس
      </span>
      <p id={`${id}-hint`} className="text-muted-foreground text-sm leading-[1.9]">
        فقط درس‌هایی که خودت اینجا درس می‌دهی؛ برنامه، پرسش، آزمون و گزارش‌ها فقط همین‌ها را نشان می‌دهند.
        {!isSecondaryGrade(grade) && " اگر همه‌ی درس‌های این پایه را درس می‌دهی، دست نزن تا همه بمانند."}
      </p>
      <div className="flex flex-wrap gap-2">
        {subjects.map((subject) => {
          const isChosen = value.includes(subject.id);
          const hours = getRequiredSessions(grade, subject.name, undefined, branch);
          return (
            <button
              key={subject.id}
              type="button"
              aria-pressed={isChosen}
              onClick={() => toggle(subject.id)}
              className="chip press touch-area"
            >
              {isChosen && <Check className="size-4" />}
              {subject.name}
              {hours > 0 && <small className="text-xs opacity-85">{formatSessionsFa(hours)} ساعت</small>}
            </button>
          );
        })}
      </div>
      {error && <FieldError id={`${id}-error`}>{error}</FieldError>}
    </fieldset>
  );
}

/** Empty until the subjects of just this grade and branch are there. */
function useGradeSubjects(grade: number, branch: Branch | undefined): Subject[] {
  const [read, setRead] = useState<{ grade: number; branch: Branch | undefined; subjects: Subject[] }>();
  useEffect(() => {
    if (!grade) return;
    let isCurrent = true;
    void repositories.subject.getByGrade(grade).then((rows) => {
      if (isCurrent) setRead({ grade, branch, subjects: gradeSubjectsOf(rows, { grade, branch }) });
    });
    return () => {
      isCurrent = false;
    };
  }, [grade, branch]);
  return read?.grade === grade && read.branch === branch ? read.subjects : [];
}
