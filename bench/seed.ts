import { db } from "@/store/core/db";
import { now } from "@/store/core/ids";
import type { Attendance, Classroom, Student, WeeklySchedule } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { base, dayOf, range } from "./row-parts";
import { type FullClass, seedFullClass, seedPlans, seedTaughtLessons } from "./seed-full-class";

const YEARS = [2024, 2025, 2026];
const CLASSROOMS = 12;
const STUDENTS = 40;
const DAYS = 174;

/** The last classroom of the latest year: a primary class in which everything was recorded. */
const FULL_CLASS = CLASSROOMS - 1;

export interface SeededYears {
  classroom: string;
  student: string;
  day: string;
  fullClass: FullClass;
}

/**
 * Three school years as a teacher leaves them behind: 36 classrooms, 1,440 students, 250,560 attendance rows, 6,000
 * lessons taught, three grades of lesson plans, and one class with a full year of everything.
 */
export async function seedYears(): Promise<SeededYears> {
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
      if (classroom.grade === 7) await seedTaughtLessons(classroom.id, year);
    }
  }
  const latest = YEARS.at(-1) ?? 0;
  for (const grade of [2, 4]) await seedPlans(grade);
  const fullClass = await seedFullClass(classroomOf(latest, FULL_CLASS), latest);
  const classroom = classroomOf(latest, 0).id;
  await repositories.teacher.create({ fullName: "مریم نادری", sex: "female" });
  await repositories.appSettings.create({ onboardingCompleted: true, activeClassroomId: classroom });
  // The next one is due in some days: it has a row of its own, and would run beside all others.
  await repositories.appSettings.patch({ cloudBackupAt: now() });
  return { classroom, student: studentOf(classroom, 0).id, day: dayOf(latest, 100), fullClass };
}

function classroomOf(year: number, number: number): Classroom {
  return {
    ...base(`c${year}-${number}`),
    name: `کلاس ${number}`,
    grade: year === YEARS.at(-1) && number === FULL_CLASS ? 3 : 7,
    academicYear: "",
    isActive: false,
    ...(year !== YEARS.at(-1) && { archivedAt: `${year + 1}-07-01T06:00:00.000Z` }),
  };
}

/** Three lessons a week, in the primary class all 25. Some of the twelve classrooms clash. */
function lessonsOf({ id: classroomId, grade }: Classroom, number: number): WeeklySchedule[] {
  return range(grade === 3 ? 25 : 3).map((lesson) => {
    const place = (3 * number + lesson) % 25;
    const [dayOfWeek, lessonOrder] = [Math.floor(place / 5) + 1, (place % 5) + 1];
    const id = `${classroomId}-l${lesson}`;
    const subjectId = `subj_g${grade}_${(lesson % 8) + 1}`;
    return { ...base(id), classroomId, dayOfWeek, lessonOrder, subjectId };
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
