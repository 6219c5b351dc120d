import { restartActiveClassroomStore } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import { createBaseEntity, weeklyScheduleId } from "@/store/core/ids";
import type {
  Attendance,
  BaseEntity,
  Classroom,
  Student,
  Subject,
  WeeklySchedule,
} from "@/store/core/records";
import type { RecordFields } from "@/store/core/stamped-writes";
import { DexieAppSettingsRepository } from "@/store/repositories/settings-repository";
import { currentAcademicYearStart, formatAcademicYear } from "@/store/rules/academic-years";
import { createId } from "@/store/rules/create-id";
import type { SyncTable } from "@/store/rules/sync-entities";

/*
 * Rows for tests, in bulk and straight to the tables: no guard refuses them, and none waits to be sent.
 * Each function gives back what it stored. A subsystem adds the functions for its own records beside its tests.
 */

const FIRST_NAMES = [
  "علی",
  "زهرا",
  "محمدامین",
  "فاطمه",
  "حسین",
  "مریم",
  "رضا",
  "زینب",
  "مهدی",
  "نرگس",
  "امیرعلی",
  "ریحانه",
  "سجاد",
];
const LAST_NAMES = [
  "محمدی",
  "حسینی",
  "احمدی",
  "ژیان",
  "رضایی",
  "موسوی",
  "کریمی",
  "پورمحمد",
  "جعفری",
  "قاسمی",
  "گلستانی",
];
const SUBJECTS = ["فارسی", "ریاضی", "علوم", "قرآن", "هدیه‌های آسمانی", "مطالعات اجتماعی", "هنر", "ورزش"];

/** The active classroom of a teacher who has finished the setup, unless `isActive` is false. */
export async function seedClassroom(fields: Partial<RecordFields<Classroom>> = {}): Promise<Classroom> {
  const yearStart = fields.yearStart ?? currentAcademicYearStart();
  const classroom: Classroom = {
    ...createBaseEntity(),
    name: "پنجم الف",
    grade: 5,
    academicYear: formatAcademicYear(yearStart),
    yearStart,
    isActive: true,
    ...fields,
  };
  const settings = new DexieAppSettingsRepository();
  await settings.inActiveClassroomTransaction(async () => {
    if (classroom.isActive) {
      await settings.ensureSettings();
      await settings.patch({ onboardingCompleted: true, activeClassroomId: classroom.id });
      await db.classrooms.toCollection().modify({ isActive: false });
    }
    await db.classrooms.add(classroom);
  });
  await restartActiveClassroomStore();
  return classroom;
}

/** Up to 143 students have names of their own. */
export async function seedStudents(
  classroom: Pick<Classroom, "id">,
  count: number,
  fields: Partial<RecordFields<Student>> = {},
): Promise<Student[]> {
  const students = Array.from(
    { length: count },
    (_, index): Student => ({
      ...createBaseEntity(),
      personId: createId(),
      classroomId: classroom.id,
      firstName: pick(FIRST_NAMES, index),
      lastName: pick(LAST_NAMES, index),
      isActive: true,
      ...fields,
    }),
  );
  await db.students.bulkAdd(students);
  return students;
}

/** The grade's subjects under their fixed ids, with the names of the elementary school. */
export async function seedSubjects(grade: number): Promise<Subject[]> {
  const subjects = SUBJECTS.map(
    (name, index): Subject => ({
      ...createBaseEntity(),
      id: `subj_g${grade}_${index + 1}`,
      name,
      grade,
      sortOrder: index + 1,
      color: "#2563eb",
      icon: "book-open",
      isDefault: true,
    }),
  );
  await db.subjects.bulkPut(subjects);
  return subjects;
}

/** Five lessons on each school day, held every week, over the subjects of the grade. */
export async function seedTimetable(classroom: Pick<Classroom, "id" | "grade">): Promise<WeeklySchedule[]> {
  const subjects = await seedSubjects(classroom.grade);
  const lessons = Array.from({ length: 25 }, (_, index): Lesson => {
    const [dayOfWeek, lessonOrder] = [Math.floor(index / 5) + 1, (index % 5) + 1];
    return { dayOfWeek, lessonOrder, subjectId: pick(subjects, index).id };
  });
  return seedLessons(classroom, lessons);
}

export type Lesson = Pick<WeeklySchedule, "dayOfWeek" | "lessonOrder" | "subjectId" | "weekParity">;

export async function seedLessons(
  classroom: Pick<Classroom, "id">,
  lessons: readonly Lesson[],
): Promise<WeeklySchedule[]> {
  const rows = lessons.map((lesson): WeeklySchedule => {
    const slot = { ...lesson, classroomId: classroom.id };
    return { ...createBaseEntity(), ...slot, id: weeklyScheduleId(slot) ?? createId() };
  });
  await db.weeklySchedules.bulkAdd(rows);
  return rows;
}

/** A sheet for each date on which everybody is present but the students named in `absentIds`. */
export async function seedAttendance(
  students: readonly Pick<Student, "id" | "classroomId">[],
  dates: readonly string[],
  absentIds: readonly string[] = [],
): Promise<Attendance[]> {
  const rows = dates.flatMap((date) =>
    students.map(
      ({ id, classroomId }): Attendance => ({
        ...createBaseEntity(),
        classroomId,
        studentId: id,
        date,
        status: absentIds.includes(id) ? "absent" : "present",
      }),
    ),
  );
  await db.attendance.bulkAdd(rows);
  return rows;
}

/** What a table holds now, deleted rows included. */
export function readTable(name: SyncTable): Promise<BaseEntity[]> {
  return db.table<BaseEntity, string>(name).toArray();
}

function pick<T>(list: readonly T[], index: number): T {
  const item = list[index % list.length];
  if (item === undefined) throw new Error("Nothing to pick from");
  return item;
}
