import type { Table } from "dexie";
import { db, type RowOf } from "@/store/core/db";
import { aiResultId, isLive, now } from "@/store/core/ids";
import type { AiResult, Student, SyncedEntity } from "@/store/core/records";
import {
  bulkAddStamped,
  bulkPutStamped,
  putDeterministic,
  putStamped,
  stripSyncState,
} from "@/store/core/stamped-writes";
import { createId } from "@/store/rules/create-id";
import type { SyncTable } from "@/store/rules/sync-entities";
import { liveRows } from "./base-repository";
import { liveRowsOfEach } from "./live-rows-of-each";

/** A transaction around `move` needs them, and the students. */
export const HISTORY_TABLES = [
  db.attendance,
  db.examResults,
  db.classroomQuestions,
  db.studentNotes,
  db.parentMessages,
  db.aiResults,
  db.parentMeetings,
  db.homework,
];

type NamesStudents = { studentId: string } | { studentIds: string[] } | { assignedStudentIds: string[] };
type HistoryTable = {
  [Name in SyncTable]: RowOf<Name> extends NamesStudents ? Name : never;
}[SyncTable];
export type HistoryCounts = Record<HistoryTable, number>;

/** A row that stayed behind because the target already has one of the same key. */
export interface HistoryConflict {
  table: "attendance" | "examResults" | "aiResults";
  key: string;
}

interface HistoryMove {
  moved: HistoryCounts;
  conflicts: HistoryConflict[];
  /** Live rows that are still the source's. */
  remaining: number;
}

type StudentRow = SyncedEntity & { studentId: string };

function rowsOf<T extends StudentRow>(table: Table<T, string>, studentId: string): Promise<T[]> {
  return liveRows(table.where("studentId").equals(studentId));
}

function meetingsOf(studentId: string) {
  return liveRows(db.parentMeetings.where("studentIds").equals(studentId));
}

function homeworkOf({ id, classroomId }: Student) {
  const ofClassroom = db.homework.where("classroomId").equals(classroomId);
  return liveRows(ofClassroom.filter((row) => row.assignedStudentIds?.includes(id) ?? false));
}

/** All rows that name the student, in whichever classroom. */
async function counts(studentId: string): Promise<HistoryCounts> {
  const histories = await countsOfEach(undefined, [studentId]);
  return histories.get(studentId) ?? noHistory();
}

/** By student. The meetings and homework of the classroom are read once, however many students there are; without one, all. */
async function countsOfEach(
  classroomId: string | undefined,
  studentIds: readonly string[],
): Promise<Map<string, HistoryCounts>> {
  const histories = new Map(studentIds.map((id) => [id, noHistory()]));
  function add(kind: keyof HistoryCounts, ids: readonly string[]) {
    for (const id of ids) {
      const history = histories.get(id);
      if (history) history[kind]++;
    }
  }
  async function addRowsOf<T extends StudentRow>(kind: keyof HistoryCounts, table: Table<T, string>) {
    const rows = await liveRowsOfEach(table, "studentId", studentIds);
    add(
      kind,
      rows.map((row) => row.studentId),
    );
  }
  await addRowsOf("attendance", db.attendance);
  await addRowsOf("examResults", db.examResults);
  await addRowsOf("classroomQuestions", db.classroomQuestions);
  await addRowsOf("studentNotes", db.studentNotes);
  await addRowsOf("parentMessages", db.parentMessages);
  await addRowsOf("aiResults", db.aiResults);
  const rowsIn = <T extends SyncedEntity>(table: Table<T, string>) =>
    liveRows(classroomId === undefined ? table : table.where("classroomId").equals(classroomId));
  for (const row of await rowsIn(db.parentMeetings)) {
    add("parentMeetings", row.studentIds);
  }
  for (const row of await rowsIn(db.homework)) {
    add("homework", row.assignedStudentIds ?? []);
  }
  return histories;
}

function noHistory(): HistoryCounts {
  return {
    attendance: 0,
    examResults: 0,
    classroomQuestions: 0,
    studentNotes: 0,
    parentMessages: 0,
    aiResults: 0,
    parentMeetings: 0,
    homework: 0,
  };
}

/**
 * Gives what was recorded of one student row to another row of the same classroom.
 * A caller's transaction must hold the students and all `HISTORY_TABLES`.
 */
async function move(sourceId: string, targetId: string): Promise<HistoryMove> {
  if (sourceId === targetId) throw new Error("مبدأ و مقصد یکی است");
  return db.transaction("rw", [db.students, ...HISTORY_TABLES], async () => {
    const [source, target] = await db.students.bulkGet([sourceId, targetId]);
    if (!source || !target || !isLive(target) || source.classroomId !== target.classroomId) {
      throw new Error("دو ردیف یک کلاس نیستند");
    }
    const attendance = await copyUnlessTaken(db.attendance, sourceId, targetId, (row) => row.date);
    const examResults = await copyUnlessTaken(db.examResults, sourceId, targetId, (row) => row.examId);
    const moved: HistoryCounts = {
      attendance: attendance.copied,
      examResults: examResults.copied,
      classroomQuestions: await reassign(db.classroomQuestions, sourceId, targetId),
      studentNotes: await reassign(db.studentNotes, sourceId, targetId),
      parentMessages: await reassign(db.parentMessages, sourceId, targetId),
      aiResults: 0,
      parentMeetings: 0,
      homework: 0,
    };
    const conflicts: HistoryConflict[] = [
      ...attendance.taken.map((key) => ({ table: "attendance" as const, key })),
      ...examResults.taken.map((key) => ({ table: "examResults" as const, key })),
    ];
    for (const row of await rowsOf(db.aiResults, sourceId)) {
      if (await moveAiResult(row, targetId)) moved.aiResults++;
      else conflicts.push({ table: "aiResults", key: `${row.type}:${row.monthKey ?? row.subjectId ?? ""}` });
    }

    const replaced = (ids: readonly string[]) => [
      ...new Set(ids.map((id) => (id === sourceId ? targetId : id))),
    ];
    const updatedAt = now();
    const meetings = await bulkPutStamped(db.parentMeetings, await meetingsOf(sourceId), (row) => ({
      ...row,
      studentIds: replaced(row.studentIds),
      updatedAt,
    }));
    const homework = await bulkPutStamped(db.homework, await homeworkOf(source), (row) => ({
      ...row,
      assignedStudentIds: replaced(row.assignedStudentIds),
      updatedAt,
    }));
    moved.parentMeetings = meetings.length;
    moved.homework = homework.length;

    const left = (await countsOfEach(source.classroomId, [sourceId])).get(sourceId) ?? noHistory();
    return { moved, conflicts, remaining: Object.values(left).reduce((sum, count) => sum + count, 0) };
  });
}

/** These tables hold one live row for each key of a student, so a row goes over as a new one and the old one is deleted. */
async function copyUnlessTaken<T extends StudentRow>(
  table: Table<T, string>,
  sourceId: string,
  targetId: string,
  keyOf: (row: T) => string,
): Promise<{ copied: number; taken: string[] }> {
  const keys = new Set((await rowsOf(table, targetId)).map(keyOf));
  const copied: T[] = [];
  const taken: string[] = [];
  for (const row of await rowsOf(table, sourceId)) {
    if (keys.has(keyOf(row))) {
      taken.push(keyOf(row));
    } else {
      keys.add(keyOf(row));
      copied.push(row);
    }
  }
  const time = now();
  await bulkPutStamped(table, copied, (row) => ({ ...row, deletedAt: time, updatedAt: time }));
  await bulkAddStamped(
    table,
    copied.map((row) => ({
      ...row,
      id: createId(),
      studentId: targetId,
      createdAt: row.createdAt || time,
      updatedAt: time,
    })),
  );
  return { copied: copied.length, taken };
}

async function reassign<T extends StudentRow>(
  table: Table<T, string>,
  sourceId: string,
  targetId: string,
): Promise<number> {
  const time = now();
  const rows = await bulkPutStamped(table, await rowsOf(table, sourceId), (row) => ({
    ...row,
    studentId: targetId,
    updatedAt: time,
  }));
  return rows.length;
}

async function moveAiResult(row: AiResult, targetId: string): Promise<boolean> {
  const { id, createdAt, updatedAt, deletedAt, version, ...fields } = stripSyncState(row);
  const moved = { ...fields, studentId: targetId };
  const movedId = aiResultId(moved);
  const occupant = movedId === null ? undefined : await db.aiResults.get(movedId);
  if (movedId === null || (occupant && isLive(occupant))) return false;
  const time = now();
  await putStamped(db.aiResults, { ...row, deletedAt: time, updatedAt: time }, row);
  await putDeterministic(db.aiResults, movedId, moved);
  return true;
}

export const studentHistory = { counts, countsOfEach, move };
