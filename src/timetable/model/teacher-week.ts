import type { Classroom, Subject, WeeklySchedule, WeekParity } from "@/store/core/records";
import { currentClassroomsOf } from "@/store/rules/classrooms";
import { getCurrentWeekParity } from "@/store/rules/parity";
import { classroomSchoolLinkOf, isSchoolLinkActive } from "@/store/rules/school-link";
import { UNKNOWN_SUBJECT } from "@/store/rules/unknown-subject";

/** Categories of the palette, one for each classroom in turn. */
export const CLASS_TONES = [
  "ocean",
  "ember",
  "leaf",
  "grape",
  "sun",
  "cherry",
  "lagoon",
  "blossom",
  "sky",
  "mint",
] as const;
type ClassTone = (typeof CLASS_TONES)[number];

export const TEACHER_WEEK_DAYS = [
  { dayOfWeek: 1, dayName: "شنبه" },
  { dayOfWeek: 2, dayName: "یکشنبه" },
  { dayOfWeek: 3, dayName: "دوشنبه" },
  { dayOfWeek: 4, dayName: "سه‌شنبه" },
  { dayOfWeek: 5, dayName: "چهارشنبه" },
] as const;

export interface TeacherWeekClass {
  id: string;
  name: string;
  grade: number;
  tone: ClassTone;
  /** Only while the classroom is linked to a school. */
  schoolName?: string;
  hasAnchor: boolean;
  /** Only for a classroom whose weeks alternate. */
  currentParity?: WeekParity;
}

/** One stored lesson of one classroom. */
export interface TeacherWeekEntry {
  scheduleId: string;
  classroomId: string;
  className: string;
  tone: ClassTone;
  subjectId: string;
  subjectName: string;
  dayOfWeek: number;
  lessonOrder: number;
  /** Absent for a lesson held every week. */
  weekParity?: WeekParity;
  thisWeek: boolean;
  nextWeek: boolean;
}

export interface TeacherWeekCell {
  lessonOrder: number;
  /** By classroom, and within one the lesson of this week first. */
  entries: TeacherWeekEntry[];
  /** True when two classrooms meet here in the same week. */
  conflict: boolean;
}

export interface TeacherWeekDay {
  dayOfWeek: number;
  dayName: string;
  /** One for each of the week's `lessonNumbers`. */
  cells: TeacherWeekCell[];
}

export interface TeacherWeek {
  classes: TeacherWeekClass[];
  days: TeacherWeekDay[];
  /** From 1 to the last lesson that any classroom has. */
  lessonNumbers: number[];
  conflictCount: number;
  /** True when some lesson is held in one of the two weeks only. */
  hasRotating: boolean;
  sessionCount: number;
}

interface TeacherWeekSource {
  classrooms: readonly Classroom[];
  schedules: readonly WeeklySchedule[];
  subjects: readonly Pick<Subject, "id" | "name">[];
  /** Its week is this week. */
  now: Date;
}

export function shouldShowTeacherWeek(classrooms: readonly Classroom[]): boolean {
  return currentClassroomsOf(classrooms).length >= 2;
}

/** The lessons of all current classrooms in one week, with the places where two of them clash. */
export function buildTeacherWeek({ classrooms, schedules, subjects, now }: TeacherWeekSource): TeacherWeek {
  const subjectNames = new Map(subjects.map(({ id, name }) => [id, name]));
  const classes: TeacherWeekClass[] = [];
  const entries: TeacherWeekEntry[] = [];
  for (const [index, classroom] of currentClassroomsOf(classrooms).entries()) {
    const rows = schedules.filter((row) => !row.deletedAt && row.classroomId === classroom.id);
    const teacherClass = describeClass(classroom, index, rows, now);
    classes.push(teacherClass);
    const ownEntries = rows
      .filter((row) => TEACHER_WEEK_DAYS.some((day) => day.dayOfWeek === row.dayOfWeek))
      .map((row) => describeLesson(row, teacherClass, subjectNames.get(row.subjectId)));
    entries.push(...ownEntries.sort((a, b) => Number(b.thisWeek) - Number(a.thisWeek)));
  }

  const lastLesson = entries.reduce((last, entry) => Math.max(last, entry.lessonOrder), 0);
  const lessonNumbers = Array.from({ length: lastLesson }, (_, index) => index + 1);
  const days = TEACHER_WEEK_DAYS.map(({ dayOfWeek, dayName }) => ({
    dayOfWeek,
    dayName,
    cells: lessonNumbers.map((lessonOrder) => {
      const held = entries.filter(
        (entry) => entry.dayOfWeek === dayOfWeek && entry.lessonOrder === lessonOrder,
      );
      return { lessonOrder, entries: held, conflict: hasConflict(held) };
    }),
  }));
  return {
    classes,
    days,
    lessonNumbers,
    conflictCount: days.flatMap((day) => day.cells).filter((cell) => cell.conflict).length,
    hasRotating: entries.some((entry) => !entry.thisWeek || !entry.nextWeek),
    sessionCount: entries.length,
  };
}

/** A lesson stored once for the odd and once for the even week is read as one that is held every week. */
export function joinSameLessons(week: TeacherWeek): TeacherWeek {
  const days = week.days.map((day) => ({
    ...day,
    cells: day.cells.map((cell) => ({ ...cell, entries: joinEntries(cell.entries) })),
  }));
  const entries = days.flatMap((day) => day.cells.flatMap((cell) => cell.entries));
  return {
    ...week,
    days,
    hasRotating: entries.some((entry) => !entry.thisWeek || !entry.nextWeek),
    sessionCount: entries.length,
  };
}

function joinEntries(entries: readonly TeacherWeekEntry[]): TeacherWeekEntry[] {
  const joined: TeacherWeekEntry[] = [];
  for (const entry of entries) {
    const twin = joined.findIndex(
      (other) =>
        other.classroomId === entry.classroomId &&
        other.subjectId === entry.subjectId &&
        other.thisWeek !== entry.thisWeek &&
        other.nextWeek !== entry.nextWeek,
    );
    const { weekParity: _, ...lesson } = joined[twin] ?? entry;
    if (twin < 0) joined.push(entry);
    else joined[twin] = { ...lesson, thisWeek: true, nextWeek: true };
  }
  return joined;
}

/** Two classrooms meet in the same week. The two weeks of one classroom never clash. */
export function hasConflict(
  entries: readonly Pick<TeacherWeekEntry, "classroomId" | "thisWeek" | "nextWeek">[],
): boolean {
  const classesIn = (week: "thisWeek" | "nextWeek") =>
    new Set(entries.filter((entry) => entry[week]).map((entry) => entry.classroomId)).size;
  return classesIn("thisWeek") > 1 || classesIn("nextWeek") > 1;
}

function describeClass(
  classroom: Classroom,
  index: number,
  rows: readonly WeeklySchedule[],
  now: Date,
): TeacherWeekClass {
  const { id, name, grade, rotationAnchor } = classroom;
  const link = classroomSchoolLinkOf(classroom);
  const schoolName = isSchoolLinkActive(link) && link?.organizationName;
  const currentParity =
    getCurrentWeekParity(rotationAnchor, now) ?? (rows.some((row) => row.weekParity) ? "odd" : undefined);
  return {
    id,
    name,
    grade,
    tone: CLASS_TONES[index % CLASS_TONES.length] ?? "ocean",
    ...(schoolName && { schoolName }),
    hasAnchor: Boolean(rotationAnchor),
    ...(currentParity && { currentParity }),
  };
}

function describeLesson(
  row: WeeklySchedule,
  { id, name, tone, currentParity }: TeacherWeekClass,
  subjectName: string = UNKNOWN_SUBJECT.name,
): TeacherWeekEntry {
  const { subjectId, dayOfWeek, lessonOrder, weekParity } = row;
  return {
    scheduleId: row.id,
    classroomId: id,
    className: name,
    tone,
    subjectId,
    subjectName,
    dayOfWeek,
    lessonOrder,
    ...(weekParity && { weekParity }),
    thisWeek: !weekParity || weekParity === currentParity,
    nextWeek: !weekParity || weekParity !== currentParity,
  };
}
