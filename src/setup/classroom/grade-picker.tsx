import { useId } from "react";
import { cn } from "@/shell/controls/cn";
import { FieldError, labelClass } from "@/shell/controls/field";
import { gradeOrdinalFa, SCHOOL_STAGES } from "@/store/rules/grades";

interface GradePickerProps {
  /** 0 while none is chosen. */
  value: number;
  onChange: (grade: number) => void;
  error?: string;
}

export function GradePicker({ value, onChange, error }: GradePickerProps) {
  const id = useId();
  return (
    <fieldset
      aria-labelledby={id}
      aria-describedby={error ? `${id}-error` : undefined}
      className="grid min-w-0 gap-2"
    >
      <span id={id} className={labelClass}>
        پایه
      </span>
      {SCHOOL_STAGES.map(({ stage, label, grades }) => (
        <fieldset key={stage} aria-label={label} className="@container grid min-w-0 gap-1.5">
          <span aria-hidden className="text-muted-foreground text-xs">
            {label}
          </span>
          <div className="grid grid-cols-3 gap-1.5 @min-[17em]:grid-cols-6">
            {grades.map((grade) => (
              <button
                key={grade}
                type="button"
                aria-pressed={grade === value}
                onClick={() => grade !== value && onChange(grade)}
                className={cn("chip press min-h-11 px-0.5", grades.length === 3 && "@min-[17em]:col-span-2")}
              >
                {gradeOrdinalFa(grade)}
              </button>
            ))}
          </div>
        </fieldset>
      ))}
      {error && <FieldError id={`${id}-error`}>{error}</FieldError>}
    </fieldset>
  );
}
