import { filterScheduleByParity, type ScheduleDayView } from "@/timetable/model/combined-week";

/** The timetable as a printed table: a row for each day, a column for each lesson of the day. */
export interface SchedulePdfData {
  rows: SchedulePdfRow[];
  lessonNumbers: number[];
  lessonCount: number;
  filledCount: number;
  /** True when some cell holds two weeks. */
  hasParityDiffs: boolean;
}

export interface SchedulePdfRow {
  dayName: string;
  /** One for each lesson number, nothing where the class is free. */
  cells: (SchedulePdfCell | undefined)[];
}

export interface SchedulePdfCell {
  lessonOrder: number;
  subjectName: string;
  subjectColor: string;
  /** One, or the odd week's and then the even week's. */
  parts: SchedulePdfPart[];
  merged: boolean;
}

interface SchedulePdfPart {
  name: string;
  color: string;
  icon: string;
}

const NO_LESSON: SchedulePdfPart = { name: "—", color: "", icon: "" };

export function buildSchedulePdfData(days: readonly ScheduleDayView[]): SchedulePdfData {
  const [oddWeek, evenWeek] = [filterScheduleByParity(days, "odd"), filterScheduleByParity(days, "even")];
  const lessonCount = Math.max(0, ...days.flatMap((day) => day.lessons.map((lesson) => lesson.lessonOrder)));
  const lessonNumbers = Array.from({ length: lessonCount }, (_, index) => index + 1);
  const rows = days.map(({ dayName }, index) => ({
    dayName,
    cells: lessonNumbers.map((number) => buildCell(number, oddWeek[index], evenWeek[index])),
  }));
  const filled = rows.flatMap((row) => row.cells).filter((cell) => cell !== undefined);
  return {
    rows,
    lessonNumbers,
    lessonCount,
    filledCount: filled.length,
    hasParityDiffs: filled.some((cell) => cell.merged),
  };
}

function buildCell(
  lessonOrder: number,
  oddDay: ScheduleDayView | undefined,
  evenDay: ScheduleDayView | undefined,
): SchedulePdfCell | undefined {
  const [odd, even] = [oddDay, evenDay].map((day) =>
    day?.lessons.find((lesson) => lesson.lessonOrder === lessonOrder),
  );
  if (!odd && !even) return undefined;
  const merged = odd?.subjectId !== even?.subjectId;
  const parts = (merged ? [odd, even] : [odd]).map((lesson) =>
    lesson
      ? { name: lesson.subjectName || "—", color: lesson.subjectColor, icon: lesson.subjectIcon }
      : NO_LESSON,
  );
  return {
    lessonOrder,
    subjectName: parts.map((part) => part.name).join("/"),
    subjectColor: (odd ?? even)?.subjectColor ?? "",
    parts,
    merged,
  };
}

export function parityLabelFor(rotating: boolean): string {
  return rotating ? "هفته‌ی فرد و زوج" : "هر هفته";
}
