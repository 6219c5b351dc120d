import type { WeekParity } from "@/store/core/records";

/** The short names of the two weeks. */
export const CURRENT_WEEK_LABEL: Readonly<Record<WeekParity, string>> = { odd: "فرد", even: "زوج" };

export interface ScheduleLessonView {
  scheduleId: string;
  subjectId: string;
  subjectName: string;
  subjectColor: string;
  subjectIcon: string;
  lessonOrder: number;
  startTime?: string;
  endTime?: string;
  /** Absent for a lesson held every week. */
  weekParity?: WeekParity;
}

/** One weekday of a classroom's timetable, ready to be shown. */
export interface ScheduleDayView {
  /** 1 = Saturday to 5 = Wednesday. */
  dayOfWeek: number;
  dayName: string;
  /** By their order. */
  lessons: ScheduleLessonView[];
}

type SubjectView = Pick<ScheduleLessonView, "subjectName" | "subjectColor" | "subjectIcon">;

export interface CombinedWeekPart extends SubjectView {
  /** Empty, like `subjectId`, where one of the weeks has no lesson. */
  scheduleId: string;
  subjectId: string;
  /** Whether the part is held in the current week. */
  displayParity: "current" | "other";
}

export interface CombinedWeekLesson extends SubjectView {
  lessonOrder: number;
  /** One, or the odd week's and then the even week's. */
  parts: CombinedWeekPart[];
  /** True when the two weeks differ here. */
  merged: boolean;
}

export interface CombinedWeekDay {
  dayOfWeek: number;
  dayName: string;
  lessons: CombinedWeekLesson[];
}

const WEEKS = ["odd", "even"] as const;

/** The timetable of one week: its own lessons and those of every week. */
export function filterScheduleByParity(
  days: readonly ScheduleDayView[],
  weekParity: WeekParity,
): ScheduleDayView[] {
  return days.map((day) => ({
    ...day,
    lessons: day.lessons.filter((lesson) => !lesson.weekParity || lesson.weekParity === weekParity),
  }));
}

export function hasRotatingLessons(days: readonly ScheduleDayView[]): boolean {
  return days.some((day) => day.lessons.some((lesson) => lesson.weekParity));
}

/** Both weeks in one view; `currentParity` is absent for a classroom whose weeks don't alternate. */
export function buildCombinedWeekSchedule(
  days: readonly ScheduleDayView[],
  currentParity?: WeekParity,
): CombinedWeekDay[] {
  return days.map(({ dayOfWeek, dayName, lessons }) => ({
    dayOfWeek,
    dayName,
    lessons: currentParity
      ? combineWeeks(lessons, currentParity)
      : lessons.map((lesson) => singleLesson(lesson, partOf(lesson, "odd"))),
  }));
}

export function combinedWeekHasParityDiffs(combined: readonly CombinedWeekDay[]): boolean {
  return combined.some((day) => day.lessons.some((lesson) => lesson.merged));
}

function combineWeeks(
  lessons: readonly ScheduleLessonView[],
  currentParity: WeekParity,
): CombinedWeekLesson[] {
  const orders = [...new Set(lessons.map((lesson) => lesson.lessonOrder))].sort((a, b) => a - b);
  return orders.map((lessonOrder) => {
    const [odd, even] = WEEKS.map((week) =>
      lessons.find(
        (lesson) => lesson.lessonOrder === lessonOrder && (!lesson.weekParity || lesson.weekParity === week),
      ),
    );
    if (odd && odd.subjectId === even?.subjectId) {
      return singleLesson(odd, { ...partOf(odd, currentParity), displayParity: "current" });
    }
    const parts = [
      odd ? partOf(odd, currentParity) : emptyPart("odd", currentParity),
      even ? partOf(even, currentParity) : emptyPart("even", currentParity),
    ];
    const held = parts.filter((part) => part.subjectId !== "");
    const shown = held.find((part) => part.displayParity === "current") ?? held[0];
    return {
      lessonOrder,
      subjectName: parts.map((part) => part.subjectName).join("/"),
      subjectColor: shown?.subjectColor ?? "",
      subjectIcon: shown?.subjectIcon ?? "",
      parts,
      merged: true,
    };
  });
}

function singleLesson(lesson: ScheduleLessonView, part: CombinedWeekPart): CombinedWeekLesson {
  const { lessonOrder, subjectName, subjectColor, subjectIcon } = lesson;
  return { lessonOrder, subjectName, subjectColor, subjectIcon, parts: [part], merged: false };
}

function partOf(lesson: ScheduleLessonView, currentParity: WeekParity): CombinedWeekPart {
  const { scheduleId, subjectId, subjectName, subjectColor, subjectIcon, weekParity } = lesson;
  const displayParity = !weekParity || weekParity === currentParity ? "current" : "other";
  return { scheduleId, subjectId, subjectName, subjectColor, subjectIcon, displayParity };
}

function emptyPart(week: WeekParity, currentParity: WeekParity): CombinedWeekPart {
  return {
    scheduleId: "",
    subjectId: "",
    subjectName: "—",
    subjectColor: "",
    subjectIcon: "",
    displayParity: week === currentParity ? "current" : "other",
  };
}
