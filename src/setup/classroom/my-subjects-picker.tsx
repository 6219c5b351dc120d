import { Check } from "lucide-react";
import { useId } from "react";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { FieldError, labelClass } from "@/shell/controls/field";
import { useLiveQuery } from "@/shell/use-live-query";
import type { Branch } from "@/store/core/records";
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

const subjectsOfGrade = (grade: number) => repositories.subject.getByGrade(grade);

/** The subjects that this teacher teaches in a classroom. */
export function MySubjectsPicker({ grade, branch, value, onChange, error }: MySubjectsPickerProps) {
  const id = useId();
  const { data: ofGrade = [], error: readError } = useLiveQuery(subjectsOfGrade, [grade], {
    errorMessage: "خطا در بارگذاری درس‌ها",
  });
  if (!grade) return null;
  if (gradeHasBranches(grade) && !branch) {
    return <p className="text-muted-foreground text-sm">اول رشته را انتخاب کن تا درس‌هایش بیاید.</p>;
  }

  const subjects = gradeSubjectsOf(ofGrade, { grade, branch });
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
      {readError && <ErrorBanner>{readError}</ErrorBanner>}
      {error && <FieldError id={`${id}-error`}>{error}</FieldError>}
    </fieldset>
  );
}
