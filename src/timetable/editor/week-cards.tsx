import { ChevronDown } from "lucide-react";
import { useRef } from "react";
import { BottomSheetSelect } from "@/shell/controls/bottom-sheet-select";
import { cn } from "@/shell/controls/cn";
import { subjectColorVar } from "@/shell/controls/subject-colors";
import type { Subject, WeekParity } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { isSecondaryGrade } from "@/store/rules/grades";
import { UNKNOWN_SUBJECT } from "@/store/rules/unknown-subject";
import { type EditorCell, filledCellsOf } from "@/timetable/model/schedule-grids";
import { TEACHER_WEEK_DAYS } from "@/timetable/model/teacher-week";
import {
  formatSessionsFa,
  getRequiredSessions,
  lessonsPerDayFor,
  WEEK_LABEL,
} from "@/timetable/model/weekly-hours";
import { ColorMark } from "@/timetable/week/color-mark";
import { useHeldPlace } from "./use-held-place";

interface WeekCardsProps {
  /** The lessons of the shown week. */
  grid: readonly EditorCell[];
  /** Which week it is, while weeks alternate. */
  week?: WeekParity;
  subjects: readonly Subject[];
  /** Names lessons whose subject isn't among those that can be chosen. Without it they show as free. */
  storedSubjects?: readonly Subject[];
  grade: number | undefined;
  /** Lessons a day of a secondary class. */
  bells: number | undefined;
  onUpdate: (dayOfWeek: number, lessonOrder: number, subjectId: string) => void;
}

/** A card for each school day, in which every lesson opens the list of subjects. */
export function WeekCards({ grid, week, subjects, storedSubjects, grade, bells, onUpdate }: WeekCardsProps) {
  const cards = useRef<HTMLDivElement>(null);
  const holdPlace = useHeldPlace(cards);
  const isSecondary = isSecondaryGrade(grade);
  const lessonsPerDay = lessonsPerDayFor(grade, bells);
  const options = subjects.map((subject) => {
    const official = isSecondary ? 0 : getRequiredSessions(grade, subject.name, week, subject.branch);
    const placed = grid.filter((cell) => cell.subjectId === subject.id).length;
    const count = ` (${toPersianDigits(placed)}/${formatSessionsFa(official)})`;
    return { value: subject.id, label: subject.name + (official > 0 ? count : "") };
  });
  function subjectOf({ subjectId }: EditorCell): LessonSubject | undefined {
    const isSubject = ({ id }: Subject) => id === subjectId;
    const stored = storedSubjects && subjectId && (storedSubjects.find(isSubject) ?? UNKNOWN_SUBJECT);
    return subjects.find(isSubject) ?? (stored || undefined);
  }
  return (
    <div ref={cards} className="@container">
      <div className="grid grid-cols-2 items-start gap-2 @4xl:grid-cols-5">
        {TEACHER_WEEK_DAYS.map(({ dayOfWeek, dayName }) => {
          const day = grid.filter((cell) => cell.dayOfWeek === dayOfWeek);
          const lastFilled = filledCellsOf(day).at(-1)?.lessonOrder ?? 0;
          const shownLessons = Math.max(lessonsPerDay[dayOfWeek] ?? 5, lastFilled);
          return (
            <section
              key={dayOfWeek}
              aria-label={dayName}
              className="group/day card overflow-hidden pb-1 @max-4xl:last:col-span-2"
            >
              <header className="flex min-h-10 flex-wrap items-center gap-1.5 px-3.5 pt-1.5">
                <h3 className="flex-1 font-medium text-muted-foreground text-sm">{dayName}</h3>
                {week && <span className="text-2xs text-faint-foreground">{WEEK_LABEL[week]}</span>}
                {dayOfWeek === 5 && !isSecondary && <span className="badge">{toPersianDigits(4)} زنگ</span>}
              </header>
              <ol className="grid @max-4xl:group-last/day:grid-cols-2">
                {day.slice(0, shownLessons).map((cell) => (
                  <li key={cell.lessonOrder}>
                    <LessonPicker
                      cell={cell}
                      dayName={dayName}
                      subject={subjectOf(cell)}
                      options={options}
                      onChoose={(subjectId) => {
                        holdPlace();
                        onUpdate(dayOfWeek, cell.lessonOrder, subjectId);
                      }}
                    />
                  </li>
                ))}
              </ol>
            </section>
          );
        })}
      </div>
    </div>
  );
}

type LessonSubject = Pick<Subject, "name" | "color">;

interface LessonPickerProps {
  cell: EditorCell;
  dayName: string;
  subject: LessonSubject | undefined;
  options: readonly { value: string; label: string }[];
  onChoose: (subjectId: string) => void;
}

function LessonPicker({ cell, dayName, subject, options, onChoose }: LessonPickerProps) {
  const lesson = `زنگ ${toPersianDigits(cell.lessonOrder)}`;
  return (
    <BottomSheetSelect
      title="انتخاب درس"
      noneOption={{ label: "هیچ‌کدام" }}
      placeholder={lesson}
      value={cell.subjectId}
      options={options}
      onChange={onChoose}
      renderTrigger={(open) => (
        <button
          type="button"
          aria-haspopup="dialog"
          aria-label={`${dayName}، ${lesson}: ${subject?.name ?? "هیچ‌کدام"}`}
          onClick={open}
          className="tall-12 flex w-full items-center gap-2 px-3.5 py-1 text-start leading-snug -outline-offset-3 active:bg-muted"
        >
          <ColorMark color={subject ? subjectColorVar(subject.color) : "var(--line)"} className="h-7" />
          <span className="min-w-0 flex-1">
            <span className={cn("block text-faint-foreground", subject ? "text-2xs" : "text-sm")}>
              {lesson}
            </span>
            {subject && <span className="block font-semibold text-sm leading-snug">{subject.name}</span>}
          </span>
          <ChevronDown size={14} className="text-faint-foreground" />
        </button>
      )}
    />
  );
}
