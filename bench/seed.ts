import { db } from "@/store/core/db";
import type { Attendance, BaseEntity, Classroom, Student, WeeklySchedule } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";

const YEARS = [2024, 2025, 2026];
const CLASSROOMS = 12;
const STUDENTS = 40;
const DAYS = 174;

/** Three school years as a secondary teacher leaves them behind: 36 classrooms, 1,440 students, 250,560 attendance rows. */
export async function seedYears(): Promise<{
  classroom: string;
  student: string;
  day: string;
  rows: number;
}> {
  let rows = 0;
  for (const year of YEARS) {
    const classrooms = range(CLASSROOMS).map((number) => classroomOf(year, number));
    await db.classrooms.bulkAdd(classrooms);
    await db.weeklySchedules.bulkAdd(classrooms.flatMap(lessonsOf));
    for (const classroom of classrooms) {
      const students = range(STUDENTS).map((number) => studentOf(classroom.id, number));
      await db.students.bulkAdd(students);
      const attendance = students.flatMap((student, place) =>
        range(DAYS).map((day) => attendanceOf(student, dayOf(year, day), (place * 7 + day) % 23)),
      );
      await db.attendance.bulkAdd(attendance);
      rows += attendance.length;
    }
  }
  const latest = YEARS.at(-1) ?? 0;
  const classroom = classroomOf(latest, 0).id;
  await repositories.teacher.create({ fullName: "مریم نادری", sex: "female" });
  await repositories.appSettings.create({ onboardingCompleted: true, activeClassroomId: classroom });
  return { classroom, student: studentOf(classroom, 0).id, day: dayOf(latest, 100), rows };
}

function range(length: number): number[] {
  return Array.from({ length }, (_, index) => index);
}

function base(id: string): BaseEntity {
  const time = "2026-10-01T06:00:00.000Z";
  return { id, createdAt: time, updatedAt: time, deletedAt: null, version: 1 };
}

function classroomOf(year: number, number: number): Classroom {
  return {
    ...base(`c${year}-${number}`),
    name: `کلاس ${number}`,
    grade: 7,
    academicYear: "",
    isActive: false,
    ...(year !== YEARS.at(-1) && { archivedAt: `${year + 1}-07-01T06:00:00.000Z` }),
  };
}

/** Three lessons a week. Some of the twelve classrooms clash. */
function lessonsOf({ id: classroomId }: Classroom, number: number): WeeklySchedule[] {
  return range(3).map((lesson) => {
    const place = (3 * number + lesson) % 25;
    const [dayOfWeek, lessonOrder] = [Math.floor(place / 5) + 1, (place % 5) + 1];
    const id = `${classroomId}-l${lesson}`;
    return { ...base(id), classroomId, dayOfWeek, lessonOrder, subjectId: `subj_g7_${lesson + 1}` };
  });
}

function studentOf(classroomId: string, number: number): Student {
  const id = `${classroomId}-s${number}`;
  return {
    ...base(id),
    personId: id,
    classroomId,
    firstName: "مریم",
    lastName: `نادری ${number}`,
    isActive: true,
  };
}

function attendanceOf({ id, classroomId }: Student, date: string, chance: number): Attendance {
  const status = chance === 0 ? "absent" : chance === 1 ? "late" : "present";
  return { ...base(`${id}-${date}`), classroomId, studentId: id, date, status };
}

/** School days from the first of October on, five a week. */
function dayOf(year: number, number: number): string {
  const day = new Date(Date.UTC(year, 9, 1 + Math.floor(number / 5) * 7 + (number % 5)));
  return day.toISOString().slice(0, 10);
}
