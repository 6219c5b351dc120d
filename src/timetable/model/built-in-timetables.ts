/*
 * Holds the suggested timetables of grades 1 to 6 as one flat list of lessons. Each grade is
 * written as a table of subject names, where the position alone gives day and lesson number.
 * `lessonsOf` turns those positions into numbers, and `alternating` makes an odd and an even copy
 * of a week that differ in one place. Readers pick a grade's rows by filtering on `grade`.
 */
import type { WeekParity } from "@/store/core/records";

interface BuiltInLesson {
  grade: number;
  /** 1 = Saturday to 5 = Wednesday. */
  dayOfWeek: number;
  /**
   * From 1, counted within the day.
   */
  lessonOrder: number;
  /**
   * `ScheduleTemplateService` looks the subject up by exact name and throws when none matches, so
   * the spelling has to equal the stored one.
   */
  subjectName: string;
  /** Absent for a lesson held every week. */
  weekParity?: WeekParity;
}

/** One list for each day, Saturday first, with the day's lessons in their order. */
type Week = readonly (readonly string[])[];

/**
 * A name's place is its time: `GRADE_1[1][3]` becomes day 2, lesson 4. Inserting a name shifts the
 * later lessons of that day. Four days of five and a last day of four give 24 lessons.
 */
const GRADE_1: Week = [
  ["فارسی", "ریاضی", "علوم", "قرآن", "هنر"],
  ["ریاضی", "فارسی", "فارسی", "ورزش", "هنر"],
  ["فارسی", "علوم", "ریاضی", "فارسی", "فارسی"],
  ["ریاضی", "فارسی", "فارسی", "ورزش", "علوم"],
  ["فارسی", "ریاضی", "فارسی", "فارسی"],
];
const GRADE_2: Week = [
  ["قرآن", "ریاضی", "فارسی", "علوم", "هنر"],
  ["ریاضی", "فارسی", "علوم", "فارسی", "ورزش"],
  ["فارسی", "ریاضی", "فارسی", "هنر", "هدیه‌های آسمانی"],
  ["ریاضی", "فارسی", "فارسی", "علوم", "هدیه‌های آسمانی"],
  ["قرآن", "ریاضی", "ورزش", "فارسی"],
];
/**
 * Serves as the odd week, as do the tables of grades 4 and 5; the even week is derived from it.
 */
const GRADE_3: Week = [
  ["قرآن", "فارسی", "ریاضی", "علوم", "هنر"],
  ["فارسی", "فارسی", "ریاضی", "علوم", "ورزش"],
  ["قرآن", "فارسی", "فارسی", "علوم", "هدیه‌های آسمانی"],
  ["فارسی", "ریاضی", "فارسی", "هدیه‌های آسمانی", "مطالعات اجتماعی"],
  ["فارسی", "ریاضی", "ورزش", "مطالعات اجتماعی"],
];
const GRADE_4: Week = [
  ["فارسی", "فارسی", "ریاضی", "علوم", "هنر"],
  ["ریاضی", "فارسی", "فارسی", "علوم", "ورزش"],
  ["فارسی", "ریاضی", "قرآن", "هدیه‌های آسمانی", "مطالعات اجتماعی"],
  ["ریاضی", "فارسی", "قرآن", "هدیه‌های آسمانی", "مطالعات اجتماعی"],
  ["فارسی", "علوم", "مطالعات اجتماعی", "ورزش"],
];
const GRADE_5: Week = [
  ["فارسی", "فارسی", "ریاضی", "علوم", "هنر"],
  ["قرآن", "ریاضی", "فارسی", "علوم", "ورزش"],
  ["ریاضی", "فارسی", "فارسی", "هدیه‌های آسمانی", "مطالعات اجتماعی"],
  ["قرآن", "ریاضی", "فارسی", "هدیه‌های آسمانی", "مطالعات اجتماعی"],
  ["فارسی", "علوم", "مطالعات اجتماعی", "ورزش"],
];
const GRADE_6: Week = [
  ["فارسی", "ریاضی", "علوم", "هنر", "تفکر و پژوهش"],
  ["ریاضی", "فارسی", "علوم", "قرآن", "ورزش"],
  ["فارسی", "ریاضی", "قرآن", "مطالعات اجتماعی", "هنر"],
  ["ریاضی", "فارسی", "هدیه‌های آسمانی", "مطالعات اجتماعی", "کار و فناوری"],
  ["فارسی", "هدیه‌های آسمانی", "مطالعات اجتماعی", "ورزش"],
];

/**
 * Runs while the module loads, so the tables must stand above it; the two helpers are hoisted
 * function declarations and may stand below. An alternating grade contributes 48 rows, the others
 * 24.
 */
export const BUILT_IN_TIMETABLES: readonly BuiltInLesson[] = [
  ...lessonsOf(1, GRADE_1),
  ...lessonsOf(2, GRADE_2),
  ...alternating(3, GRADE_3, { dayOfWeek: 2, lessonOrder: 4 }),
  ...alternating(4, GRADE_4, { dayOfWeek: 5, lessonOrder: 3 }),
  ...alternating(5, GRADE_5, { dayOfWeek: 5, lessonOrder: 3 }),
  ...lessonsOf(6, GRADE_6),
];

function lessonsOf(grade: number, week: Week): BuiltInLesson[] {
  return week.flatMap((day, dayIndex) =>
    day.map((subjectName, lessonIndex) => ({
      grade,
      dayOfWeek: dayIndex + 1,
      lessonOrder: lessonIndex + 1,
      subjectName,
    })),
  );
}

/** The even week is the odd one with art in a single place. */
function alternating(
  grade: number,
  oddWeek: Week,
  artPlace: Pick<BuiltInLesson, "dayOfWeek" | "lessonOrder">,
): BuiltInLesson[] {
  // Both weeks start from the same rows, so a place outside the table would leave them equal
  // without an error.
  const lessons = lessonsOf(grade, oddWeek);
  const isArt = (lesson: BuiltInLesson) =>
    lesson.dayOfWeek === artPlace.dayOfWeek && lesson.lessonOrder === artPlace.lessonOrder;
  // All odd rows come before all even ones in the same order, so row i and row i + 24 share a
  // place. The new subject is spread last to override the copied one; spreading `false` adds
  // nothing. For grade 3, day 2, lesson 4 is «علوم» in odd weeks and «هنر» in even ones.
  return [
    ...lessons.map((lesson) => ({ ...lesson, weekParity: "odd" as const })),
    ...lessons.map((lesson) => ({
      ...lesson,
      weekParity: "even" as const,
      ...(isArt(lesson) && { subjectName: "هنر" }),
    })),
  ];
}
