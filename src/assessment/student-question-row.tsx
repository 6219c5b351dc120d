import { memo } from "react";
import { formatGapLabel } from "@/roster/day-gaps";
import { cn } from "@/shell/controls/cn";
import { LEVEL_MAP, PERFORMANCE_LEVEL_OPTIONS } from "@/shell/controls/performance-levels";
import type { GradingScale, PerformanceLevel, Student } from "@/store/core/records";
import { fullNameOf } from "@/store/rules/student-names";
import { ScoreEntry } from "./score-entry";

export interface QuestionRowState {
  student: Pick<Student, "id" | "firstName" | "lastName">;
  level: PerformanceLevel | null;
  score?: number | null;
  lastAssessedDate?: string | null;
  /** Null for a student who was never assessed. Without it nothing is said about the gap. */
  daysSinceAssessed?: number | null;
}

interface StudentQuestionRowProps {
  state: QuestionRowState;
  onSelect: (studentId: string, level: PerformanceLevel | null) => void;
  scale: GradingScale;
  onScore?: (studentId: string, score: number | null) => void;
}

/** One student of a quick assessment, a row of `<ul className="card rows">`. As long as the callbacks stay the same, only the row that was touched is drawn anew. */
export const StudentQuestionRow = memo(function StudentQuestionRow({
  state,
  onSelect,
  scale,
  onScore,
}: StudentQuestionRowProps) {
  const { student, level, score = null, daysSinceAssessed } = state;
  const name = fullNameOf(student);
  const takesScore = scale === "numeric20" && onScore !== undefined;

  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-3 [contain-intrinsic-height:auto_6.5rem] [content-visibility:auto]">
      <div className="flex min-w-0 flex-1 basis-56 flex-wrap items-center gap-x-2">
        <span className="wrap-anywhere font-semibold">{name}</span>
        {takesScore && level && (
          <span className={cn("font-semibold text-sm", LEVEL_MAP[level].textClass)}>
            {LEVEL_MAP[level].label}
          </span>
        )}
        {daysSinceAssessed !== undefined && <GapLabel days={daysSinceAssessed} />}
      </div>
      {takesScore ? (
        <ScoreEntry studentLabel={name} score={score} onScore={(next) => onScore(student.id, next)} />
      ) : (
        <LevelButtons label={name} level={level} onLevel={(next) => onSelect(student.id, next)} />
      )}
    </li>
  );
}, isSameRow);

function isSameRow(before: StudentQuestionRowProps, after: StudentQuestionRowProps): boolean {
  return (
    before.onSelect === after.onSelect &&
    before.onScore === after.onScore &&
    before.scale === after.scale &&
    (["student", "level", "score", "daysSinceAssessed"] as const).every(
      (field) => before.state[field] === after.state[field],
    )
  );
}

function GapLabel({ days }: { days: number | null }) {
  const isPill = days === null;
  return (
    <span
      className={cn(
        "text-muted-foreground text-xs empty:hidden",
        isPill && "rounded-full border border-control-line px-2",
      )}
    >
      {formatGapLabel(days)}
    </span>
  );
}

interface LevelButtonsProps {
  /** Whom or what the level is for. */
  label: string;
  level: PerformanceLevel | null;
  /** A second tap on the chosen level takes it back. */
  onLevel: (level: PerformanceLevel | null) => void;
  /** Where a student has several, each button says which one it is. */
  isOneOfMany?: boolean;
}

export function LevelButtons({ label, level, onLevel, isOneOfMany = false }: LevelButtonsProps) {
  return (
    <fieldset aria-label={label} className="grid min-w-0 flex-1 basis-72 grid-cols-4 gap-1.5 sm:max-w-md">
      {PERFORMANCE_LEVEL_OPTIONS.map(
        ({ value, label: fullLabel, shortLabel, className, unselectedClass }) => (
          <button
            key={value}
            type="button"
            aria-pressed={value === level}
            aria-label={isOneOfMany ? `${label} — ${fullLabel}` : undefined}
            onClick={() => onLevel(value === level ? null : value)}
            className={cn(
              "press tall-11 rounded-md border px-0.5 font-semibold text-sm leading-snug",
              value === level ? className : unselectedClass,
            )}
          >
            {shortLabel}
          </button>
        ),
      )}
    </fieldset>
  );
}
