import { TriangleAlert } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { Notice } from "@/shell/controls/notice";
import { RadioChipGroup } from "@/shell/controls/radio-chip-group";
import { useWrite } from "@/shell/use-write";
import { toPersianDigits } from "@/store/rules/digits";
import { UNKNOWN_SUBJECT } from "@/store/rules/unknown-subject";
import { CURRENT_WEEK_LABEL } from "@/timetable/model/combined-week";
import { TOTAL_LESSONS } from "@/timetable/model/schedule-grids";
import { type SlotEdit, slotSubjects } from "@/timetable/model/slot-edit";
import {
  hasConflict,
  TEACHER_WEEK_DAYS,
  type TeacherWeek,
  type TeacherWeekEntry,
} from "@/timetable/model/teacher-week";
import { applySlotEdit, type TeacherWeekData } from "@/timetable/model/teacher-week-data";
import { removeLesson, saveLesson } from "./save-lesson";

export type LessonSlotTarget =
  { mode: "add"; dayOfWeek: number; lessonOrder?: number } | { mode: "edit"; entry: TeacherWeekEntry };

type Weeks = SlotEdit["weeks"];

const WEEK_CHOICE_OPTIONS: readonly { value: Weeks; label: string }[] = [
  { value: "every", label: "هر هفته" },
  { value: "odd", label: "فقط هفته‌ی فرد" },
  { value: "even", label: "فقط هفته‌ی زوج" },
];
const DAY_OPTIONS = TEACHER_WEEK_DAYS.map(({ dayOfWeek, dayName }) => ({ value: dayOfWeek, label: dayName }));
const LESSON_OPTIONS = Array.from({ length: TOTAL_LESSONS }, (_, index) => ({
  value: index + 1,
  label: toPersianDigits(index + 1),
}));

interface LessonSlotFormProps {
  target: LessonSlotTarget;
  data: TeacherWeekData;
  onClose: () => void;
}

interface Choice {
  classId: string | undefined;
  dayOfWeek: number;
  lessonOrder: number | undefined;
  subjectId: string | undefined;
  weeks: Weeks;
}

/** Adds, changes or removes one lesson of one classroom. Clashes are shown but never forbidden: two schools may ring at different times. */
export function LessonSlotForm({ target, data, onClose }: LessonSlotFormProps) {
  const entry = target.mode === "edit" ? target.entry : undefined;
  const [choice, setChoice] = useState(() => firstChoice(target, data));
  const { isBusy, error, run } = useWrite();
  const change = (part: Partial<Choice>) => setChoice({ ...choice, ...part });

  const { classId = "", dayOfWeek, lessonOrder, subjectId } = choice;
  const teacherClass = data.week.classes.find(({ id }) => id === classId);
  const subjects = data.subjectsByClass[classId] ?? [];
  const weeks = teacherClass?.hasAnchor ? choice.weeks : "every";
  const replaced = entry ? undefined : replacedSubject(data, choice, weeks);
  const clashes = clashesOf(data.week, choice, weeks);

  async function write(action: () => Promise<unknown>) {
    if (await run(action, "ذخیره نشد؛ دوباره تلاش کن.")) onClose();
  }

  async function save() {
    if (!lessonOrder || !subjectId) return;
    if (!entry) {
      await applySlotEdit(classId, { kind: "set", dayOfWeek, lessonOrder, subjectId, weeks });
    } else if (subjectId !== entry.subjectId || choice.weeks !== weeksOf(entry)) {
      await saveLesson(entry, subjectId, weeks);
    }
  }

  return (
    <div className="grid gap-4">
      {entry ? (
        <p>
          <b>{entry.className}</b> · {dayNameOf(dayOfWeek)} زنگ {toPersianDigits(entry.lessonOrder)}
        </p>
      ) : (
        <>
          <RadioChipGroup
            label="کلاس"
            options={data.week.classes.map(({ id, name }) => ({ value: id, label: name }))}
            value={classId}
            onChange={(id) => id !== classId && change({ classId: id, subjectId: undefined })}
          />
          <RadioChipGroup
            label="روز"
            options={DAY_OPTIONS}
            value={dayOfWeek}
            onChange={(day) => change({ dayOfWeek: day })}
          />
          <RadioChipGroup
            label="زنگ"
            options={LESSON_OPTIONS}
            value={lessonOrder}
            onChange={(order) => change({ lessonOrder: order })}
          />
        </>
      )}
      {subjects.length === 0 ? (
        <p className="text-muted-foreground text-sm">
          برای این کلاس درسی نیست؛ «درس‌های من» را در تنظیمات کلاس ببین.
        </p>
      ) : (
        <RadioChipGroup
          label="درس"
          options={subjects.map(({ id, name }) => ({ value: id, label: name }))}
          value={subjectId}
          onChange={(id) => change({ subjectId: id })}
        />
      )}
      {teacherClass?.hasAnchor && (
        <div className="grid gap-1.5">
          <RadioChipGroup
            label="کدام هفته‌ها"
            options={WEEK_CHOICE_OPTIONS}
            value={choice.weeks}
            onChange={(weeks) => change({ weeks })}
          />
          {teacherClass.currentParity && (
            <p className="text-muted-foreground text-xs">
              این هفته برای {teacherClass.name}: {CURRENT_WEEK_LABEL[teacherClass.currentParity]}
            </p>
          )}
        </div>
      )}
      <div className="sticky -bottom-4 -mx-4 -mb-4 grid gap-2 bg-sheet px-4 pt-2 pb-4">
        {replaced && <p className="text-muted-foreground text-sm">جای «{replaced}» همین کلاس را می‌گیرد.</p>}
        <div role="status" className="empty:absolute">
          {clashes.length > 0 && (
            <Notice tone="warning" icon={TriangleAlert}>
              تداخل با {clashes.map((other) => `«${other.className}، ${other.subjectName}»`).join(" و ")}؛ باز
              هم ذخیره می‌شود.
            </Notice>
          )}
        </div>
        {error && (
          <p role="alert" className="text-destructive-foreground text-sm">
            {error}
          </p>
        )}
        <Button
          size="lg"
          busy={isBusy}
          disabled={!classId || !lessonOrder || !subjectId}
          onClick={() => write(save)}
        >
          {isBusy ? "در حال ذخیره…" : "ذخیره"}
        </Button>
        {entry && (
          <Button
            variant="quiet"
            size="lg"
            disabled={isBusy}
            onClick={() => write(() => removeLesson(entry))}
          >
            حذف این جلسه
          </Button>
        )}
      </div>
    </div>
  );
}

function firstChoice(target: LessonSlotTarget, data: TeacherWeekData): Choice {
  if (target.mode === "edit") {
    const { classroomId: classId, dayOfWeek, lessonOrder, subjectId } = target.entry;
    return { classId, dayOfWeek, lessonOrder, subjectId, weeks: weeksOf(target.entry) };
  }
  const { dayOfWeek, lessonOrder } = target;
  return { classId: data.classrooms[0]?.id, dayOfWeek, lessonOrder, subjectId: undefined, weeks: "every" };
}

/** The name of the subject that a new lesson would take the place of. */
function replacedSubject(data: TeacherWeekData, choice: Choice, weeks: Weeks): string | undefined {
  const { classId, dayOfWeek, lessonOrder } = choice;
  if (!classId || !lessonOrder) return undefined;
  const { odd, even } = slotSubjects(data.rows, classId, dayOfWeek, lessonOrder);
  const held = weeks === "even" ? even : weeks === "odd" ? odd : odd || even;
  if (!held) return undefined;
  return data.subjectsByClass[classId]?.find(({ id }) => id === held)?.name ?? UNKNOWN_SUBJECT.name;
}

/** The lessons of other classrooms that are held at the same time. */
function clashesOf(week: TeacherWeek, choice: Choice, weeks: Weeks): TeacherWeekEntry[] {
  const { classId, dayOfWeek, lessonOrder, subjectId } = choice;
  if (!classId || !lessonOrder || !subjectId) return [];
  const current = week.classes.find(({ id }) => id === classId)?.currentParity;
  const isEveryWeek = weeks === "every" || !current;
  const lesson = {
    classroomId: classId,
    thisWeek: isEveryWeek || weeks === current,
    nextWeek: isEveryWeek || weeks !== current,
  };
  const day = week.days.find((each) => each.dayOfWeek === dayOfWeek);
  const cell = day?.cells.find((each) => each.lessonOrder === lessonOrder);
  return cell?.entries.filter((other) => hasConflict([lesson, other])) ?? [];
}

function weeksOf({ weekParity }: TeacherWeekEntry): Weeks {
  return weekParity ?? "every";
}

function dayNameOf(dayOfWeek: number): string | undefined {
  return TEACHER_WEEK_DAYS.find((day) => day.dayOfWeek === dayOfWeek)?.dayName;
}
