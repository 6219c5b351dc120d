import { z } from "zod";
import { createId } from "@/store/rules/create-id";
import type { Queries } from "../database/database";
import { saveRows } from "../database/save-rows";
import type { Encryption } from "../encryption";
import { StartError } from "../errors";
import { traceOfCode } from "./own-students";
import type { SchoolLists } from "./read-lists";

export interface SchoolYear {
  id: string;
  /** A known school keeps its name without it. */
  name: string | undefined;
  /** The Jalali year in which the school year begins. */
  year: number;
  /** The Saturday of an odd week, as a date text. */
  rotationAnchor: string | null;
}

type Change = "new" | "changed" | "moved" | "missing";
export type Changes = Record<Change, number>;

const schoolRow = z.object({ name: z.string(), year: z.number(), seq: z.number() });

/**
 * Brings a school year to the state of its lists, inside a transaction. What is missing there stays in the database:
 * when it returns, the devices must meet it under its old ids.
 */
export async function importLists(
  queries: Queries,
  encryption: Encryption,
  school: SchoolYear,
  lists: SchoolLists,
  now: number,
) {
  const [known] = await queries.select(schoolRow, "SELECT * FROM schools WHERE id = ?", [school.id]);
  const name = school.name ?? known?.name;
  if (!name) throw new StartError(`--name is missing: the school ${school.id} is new.`);
  await saveRows(queries, "schools", ["id"], [{ id: school.id, name, year: school.year, seq: 0 }]);

  // By the clock, but always above the last one: so cursors hold after the database was set back to a copy.
  let seq = Math.max(known?.seq ?? 0, now - 1);
  const nextSeq = () => ++seq;
  const classes = await saveClasses(queries, school, lists, nextSeq);
  const standing = await saveStudents(queries, encryption, school, lists, classes.ids);
  const students = await savePlaces(queries, school, standing, nextSeq);
  const teachers = await saveOffers(queries, school, lists, classes.ids, now);
  await learnPersons(queries, school);
  await queries.run("UPDATE schools SET seq = ? WHERE id = ?", [seq, school.id]);
  const archivedYear = known && known.year !== school.year ? known.year : undefined;
  return { name, archivedYear, classes: classes.changes, students, teachers };
}

const classRow = z.object({
  id: z.string(),
  code: z.string(),
  name: z.string(),
  grade: z.number(),
  timetable: z.string().nullable(),
  is_listed: z.number(),
  seq: z.number(),
});

async function saveClasses(queries: Queries, school: SchoolYear, lists: SchoolLists, nextSeq: () => number) {
  const changes = noChanges();
  const stored = await queries.select(
    classRow,
    "SELECT * FROM school_classes WHERE school_id = ? AND year = ?",
    [school.id, school.year],
  );
  const byCode = new Map(stored.map((row) => [row.code, row]));
  const rows = [...lists.classes].map(([code, { name, grade, branch, cells }]) => {
    const old = byCode.get(code);
    const timetable = cells && JSON.stringify({ cells, rotationAnchor: school.rotationAnchor });
    // The timetable has no place in the feed: devices are always told the whole of it.
    const isSame = old?.is_listed === 1 && old.name === name && old.grade === grade;
    if (!old?.is_listed) changes.new++;
    else if (!isSame || old.timetable !== timetable) changes.changed++;
    return {
      id: old?.id ?? createId(),
      school_id: school.id,
      year: school.year,
      code,
      name,
      grade,
      branch,
      timetable,
      seals_school_file: Number(lists.sealsSchoolFile),
      is_listed: 1,
      seq: isSame ? old.seq : nextSeq(),
    };
  });
  const missing = stored.filter(({ code, is_listed }) => is_listed && !lists.classes.has(code));
  changes.missing = missing.length;
  await unlist(queries, "school_classes", missing);
  await saveRows(queries, "school_classes", ["id"], rows);
  return { ids: new Map(rows.map(({ code, id }) => [code, id])), changes };
}

const studentRow = z.object({
  id: z.string(),
  number_trace: z.string(),
  content: z.string(),
  secrets: z.string(),
});

/** In which class a student stands now, by her id. */
type Standing = Map<string, { classId: string; isChanged: boolean }>;

async function saveStudents(
  queries: Queries,
  encryption: Encryption,
  school: SchoolYear,
  lists: SchoolLists,
  classIds: Map<string, string>,
): Promise<Standing> {
  const stored = await queries.select(
    studentRow,
    "SELECT * FROM school_students WHERE school_id = ? AND year = ?",
    [school.id, school.year],
  );
  const byNumber = new Map(stored.map((row) => [row.number_trace, row]));
  const standing: Standing = new Map();
  const rows = [...lists.students].flatMap(([number, listed]) => {
    const number_trace = encryption.trace(number);
    const old = byNumber.get(number_trace);
    const content = JSON.stringify(listed.content);
    const secrets = JSON.stringify(listed.secrets);
    const isChanged = old?.content !== content || encryption.decrypt(old.secrets) !== secrets;
    const id = old?.id ?? createId();
    standing.set(id, { classId: classIds.get(listed.classCode) ?? "", isChanged });
    if (!isChanged) return [];
    return {
      id,
      school_id: school.id,
      year: school.year,
      number_trace,
      code_trace: traceOfCode(encryption, listed.secrets.nationalCode),
      content,
      secrets: encryption.encrypt(secrets),
    };
  });
  await saveRows(queries, "school_students", ["id"], rows);
  return standing;
}

const placeRow = z.object({ class_id: z.string(), student_id: z.string(), state: z.string() });

/** Where each student stands, and where she stood before. */
async function savePlaces(
  queries: Queries,
  school: SchoolYear,
  standing: Standing,
  nextSeq: () => number,
): Promise<Changes> {
  const changes = noChanges();
  const stored = await queries.select(
    placeRow,
    `SELECT class_id, student_id, state FROM school_places JOIN school_classes ON school_classes.id = class_id
      WHERE school_id = ? AND year = ? ORDER BY school_places.seq`,
    [school.id, school.year],
  );
  const before = new Map(
    stored.flatMap((row) => (row.state === "here" ? [[row.student_id, row.class_id]] : [])),
  );
  const rows: (z.infer<typeof placeRow> & { seq: number })[] = [];
  const put = (student_id: string, class_id: string, state: string) =>
    rows.push({ class_id, student_id, state, seq: nextSeq() });

  for (const [studentId, { classId, isChanged }] of standing) {
    const classBefore = before.get(studentId);
    if (classBefore === classId && !isChanged) continue;
    put(studentId, classId, "here");
    if (!classBefore) changes.new++;
    else if (classBefore === classId) changes.changed++;
    else changes.moved++;
  }
  for (const { student_id, class_id, state } of stored) {
    const classNow = standing.get(student_id)?.classId;
    if (classNow === class_id) continue;
    if (!classNow && state === "here") changes.missing++;
    const stateNow = classNow ? "moved" : "left";
    if (state !== stateNow) put(student_id, class_id, stateNow);
  }
  await saveRows(queries, "school_places", ["class_id", "student_id"], rows);
  return changes;
}

const offerRow = z.object({
  id: z.string(),
  class_id: z.string(),
  phone: z.string(),
  subject_ids: z.string(),
  is_listed: z.number(),
  answer: z.string().nullable(),
  created_at: z.number(),
});

/** A teacher who is missing has her offer taken back, or her link cut. */
async function saveOffers(
  queries: Queries,
  school: SchoolYear,
  lists: SchoolLists,
  classIds: Map<string, string>,
  now: number,
): Promise<Changes> {
  const changes = noChanges();
  const stored = await queries.select(
    offerRow,
    "SELECT * FROM school_offers WHERE class_id IN (SELECT id FROM school_classes WHERE school_id = ? AND year = ?)",
    [school.id, school.year],
  );
  const keyOf = ({ class_id, phone }: { class_id: string; phone: string }) => `${class_id} ${phone}`;
  const byTeacher = new Map(stored.map((row) => [keyOf(row), row]));
  const refused: string[] = [];
  const rows = lists.teachers.map(({ classCode, phone, subjectIds }) => {
    const teacher = {
      class_id: classIds.get(classCode) ?? "",
      phone,
      subject_ids: JSON.stringify(subjectIds),
    };
    const old = byTeacher.get(keyOf(teacher));
    byTeacher.delete(keyOf(teacher));
    if (!old?.is_listed) changes.new++;
    else if (old.subject_ids !== teacher.subject_ids) changes.changed++;
    // Whoever has refused is asked anew once the office has taken her out and put her in again.
    const isAskedAnew = !old || (!old.is_listed && (old.answer === "declined" || old.answer === "left"));
    if (old && isAskedAnew) refused.push(old.id);
    const { id, created_at } = isAskedAnew ? { id: createId(), created_at: now } : old;
    return { id, ...teacher, is_listed: 1, created_at };
  });
  const missing = [...byTeacher.values()].filter(({ is_listed }) => is_listed);
  changes.missing = missing.length;
  await unlist(queries, "school_offers", missing);
  await queries.run("DELETE FROM school_offers WHERE id IN (SELECT value FROM json_each(?))", [
    JSON.stringify(refused),
  ]);
  await saveRows(queries, "school_offers", ["id"], rows);
  return changes;
}

/** A student who joins a class later comes to its teachers' devices under her id. */
function learnPersons(queries: Queries, { id, year }: SchoolYear) {
  return queries.run(
    `INSERT INTO school_persons (account_id, school_id, number_trace, person_id)
      SELECT account_id, school_id, number_trace, school_students.id FROM school_students
        JOIN school_places ON student_id = school_students.id JOIN school_offers USING (class_id)
        WHERE school_id = ? AND year = ? AND answer = 'accepted' ON CONFLICT DO NOTHING`,
    [id, year],
  );
}

function unlist(
  queries: Queries,
  table: "school_classes" | "school_offers",
  rows: readonly { id: string }[],
) {
  return queries.run(`UPDATE ${table} SET is_listed = 0 WHERE id IN (SELECT value FROM json_each(?))`, [
    JSON.stringify(rows.map(({ id }) => id)),
  ]);
}

const noChanges = (): Changes => ({ new: 0, changed: 0, moved: 0, missing: 0 });
