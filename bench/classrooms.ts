import { deleteClassroom, restoreDeletedClassroom } from "@/setup/my-classrooms/classroom-deletion";
import { CLASSROOM_CHILD_TABLES, collectClassroomRows } from "@/setup/my-classrooms/classroom-rows";
import type { NewYearChoice } from "@/setup/new-year/new-year-rules";
import { runNewYear } from "@/setup/new-year/run-new-year";
import { db } from "@/store/core/db";
import type { BaseEntity, Classroom, Student } from "@/store/core/records";
import { seedDefaultData } from "@/store/seeding/seed-default-data";
import type { BareDatabase } from "./bare";
import { base, range } from "./row-parts";
import type { BenchRow } from "./rows";

const CLASSROOMS = 12;
const STUDENTS = 40;

/** What changes whole classrooms. These rows come last: they leave others behind than they found. */
export async function prepareClassroomRows(fullClass: string, bare: BareDatabase): Promise<BenchRow[]> {
  await seedDefaultData();
  const name = (await db.classrooms.get(fullClass))?.name ?? "";
  const rows = await collectClassroomRows(fullClass);
  const idsByTable = CLASSROOM_CHILD_TABLES.map((table) => {
    const stored: readonly BaseEntity[] = rows[table];
    return { table, ids: stored.map(({ id }) => id) };
  });
  let choices: NewYearChoice[] = [];

  return [
    {
      name: "delete a full class, or bring it back",
      limit: "2 × floor",
      run: (round) => (round % 2 ? restoreDeletedClassroom(fullClass) : deleteClassroom(fullClass, name)),
      async floor() {
        for (const { table, ids } of idsByTable) if (ids.length) await bare.readAndPut(table, ids);
      },
    },
    {
      name: "a new year for 12 classes of 40",
      limit: "1000 ms",
      async prepare(round) {
        choices = await seedCurrentYear(round);
      },
      run: () => runNewYear(choices),
    },
  ];
}

/** Primary classes, whose next grades bring a timetable. */
async function seedCurrentYear(round: number): Promise<NewYearChoice[]> {
  const classrooms = range(CLASSROOMS).map(
    (number): Classroom => ({
      ...base(`new-year-${round}-${number}`),
      name: `کلاس ${number}`,
      grade: (number % 5) + 1,
      academicYear: "",
      isActive: false,
    }),
  );
  const students = classrooms.flatMap(({ id }) =>
    range(STUDENTS).map((number): Student => {
      const student = base(`${id}-s${number}`);
      return {
        ...student,
        personId: student.id,
        classroomId: id,
        firstName: "مریم",
        lastName: `نادری ${number}`,
        isActive: true,
      };
    }),
  );
  await db.classrooms.bulkAdd(classrooms);
  await db.students.bulkAdd(students);
  return classrooms.map(({ id }) => ({
    classroomId: id,
    action: "promote",
    carryStudentIds: students.filter(({ classroomId }) => classroomId === id).map((student) => student.id),
  }));
}
