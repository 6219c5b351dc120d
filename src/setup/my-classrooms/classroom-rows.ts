import Dexie, { type Table } from "dexie";
import { db, type RowOf } from "@/store/core/db";
import { isLive } from "@/store/core/ids";
import { SYNC_TABLES, type SyncTable } from "@/store/rules/sync-entities";

type ChildTable = Exclude<SyncTable, "teachers" | "classrooms" | "lessonContent"> | "teachingProgress";

/** Whose rows belong to a classroom, in the order in which they are deleted and brought back. */
export const CLASSROOM_CHILD_TABLES = SYNC_TABLES.flatMap((table): ChildTable[] => {
  if (table === "teachers" || table === "classrooms" || table === "lessonContent") return [];
  return table === "attendance" ? [table, "teachingProgress"] : [table];
});

type ClassroomRows = { [Name in ChildTable]: RowOf<Name>[] };

/** Deleted rows, too. */
export async function collectClassroomRows(classroomId: string, database = db): Promise<ClassroomRows> {
  const students = await rowsOf(database.students, "classroomId", [classroomId]);
  const exams = await rowsOf(database.exams, "classroomId", [classroomId]);
  const studentIds = students.map(({ id }) => id);
  const examIds = exams.map(({ id }) => id);
  const results = [
    ...(await rowsOf(database.examResults, "examId", examIds)),
    ...(await rowsOf(database.examResults, "studentId", studentIds)),
  ];
  // The results of an exam that was deleted before it came here are seen nowhere, and the server wouldn't take them.
  const known = await database.exams.bulkGet([...new Set(results.map(({ examId }) => examId))]);
  const knownIds = new Set(known.map((exam) => exam?.id));
  return {
    students,
    weeklySchedules: await rowsOf(database.weeklySchedules, "classroomId", [classroomId]),
    attendance: await rowsOf(database.attendance, "classroomId", [classroomId]),
    teachingProgress: await rowsOf(database.teachingProgress, "classroomId", [classroomId]),
    lessonRecords: await rowsOf(database.lessonRecords, "classroomId", [classroomId]),
    homework: await rowsOf(database.homework, "classroomId", [classroomId]),
    studentNotes: await rowsOf(database.studentNotes, "studentId", studentIds),
    dailyNotes: await rowsOf(database.dailyNotes, "classroomId", [classroomId]),
    classroomQuestions: await startingWith(
      database.classroomQuestions,
      "[classroomId+subjectId+date]",
      classroomId,
    ).toArray(),
    exams,
    examResults: [...new Map(results.map((result) => [result.id, result])).values()].filter(({ examId }) =>
      knownIds.has(examId),
    ),
    parentMessages: await rowsOf(database.parentMessages, "classroomId", [classroomId]),
    skippedTopics: await startingWith(
      database.skippedTopics,
      "[classroomId+subjectId]",
      classroomId,
    ).toArray(),
    aiResults: await rowsOf(database.aiResults, "classroomId", [classroomId]),
    mergedSessions: await rowsOf(database.mergedSessions, "classroomId", [classroomId]),
    parentMeetings: await rowsOf(database.parentMeetings, "classroomId", [classroomId]),
  };
}

/** Whether anything was recorded in the classroom. It ends at the first row found: a year of attendance is long. */
export async function classroomHasHistory(classroomId: string): Promise<boolean> {
  const ofClassroom = [db.lessonRecords, db.attendance, db.exams, db.homework].map((table: Table) =>
    table.where("classroomId").equals(classroomId),
  );
  const questions = startingWith(db.classroomQuestions, "[classroomId+subjectId+date]", classroomId);
  for (const rows of [...ofClassroom, questions]) if (await rows.filter(isLive).first()) return true;
  const studentIds = await db.students.where("classroomId").equals(classroomId).primaryKeys();
  return (await rowsOf(db.studentNotes, "studentId", studentIds)).some(isLive);
}

/** On how many days there is attendance that counts. Nearly always the first row of a day tells. */
export async function countAttendanceDays(
  classroomId: string,
  counts: (row: { deletedAt: string | null }) => boolean,
): Promise<number> {
  const days = await startingWith(db.attendance, "[classroomId+date]", classroomId).uniqueKeys();
  const answers = await Promise.all(
    days.map(async (day) => {
      // A query that was asked for its first row gives no other any more.
      const rows = () => db.attendance.where("[classroomId+date]").equals(day);
      const first = await rows().first();
      return (first && counts(first)) || (await rows().toArray()).some(counts);
    }),
  );
  return answers.filter(Boolean).length;
}

/** One look-up for each key takes a tenth of the time of `anyOf`. */
async function rowsOf<Row>(
  table: Table<Row, string>,
  index: string,
  keys: readonly string[],
): Promise<Row[]> {
  const rows = await Promise.all(keys.map((key) => table.where(index).equals(key).toArray()));
  return rows.flat();
}

/** For a table whose only index of classrooms goes on with other fields. */
function startingWith<Row>(table: Table<Row, string>, index: string, classroomId: string) {
  return table.where(index).between([classroomId, Dexie.minKey], [classroomId, Dexie.maxKey]);
}
