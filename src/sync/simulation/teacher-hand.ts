import { revertedToOriginal } from "@/content/model/reverted-to-original";
import { isTeacherOwned } from "@/content/model/topic-ownership";
import { bringBack, markClassroom } from "@/setup/my-classrooms/classroom-deletion";
import { CLASSROOM_CHILD_TABLES } from "@/setup/my-classrooms/classroom-rows";
import type { LocalDatabase } from "@/store/core/db";
import { createBaseEntity, dailyNoteId, isLive, now } from "@/store/core/ids";
import type { LessonContent, SyncedEntity } from "@/store/core/records";
import {
  addStamped,
  bulkPutStamped,
  isTeacherTombstone,
  putDeterministic,
  putStamped,
} from "@/store/core/stamped-writes";
import { pickSessionContent } from "@/store/rules/lesson-sequence";
import type { SyncTable } from "@/store/rules/sync-entities";
import type { Dice } from "./dice";
import type { History } from "./history";

/** Where each kind of record keeps the text by which the history knows its state. */
const TEXT_FIELDS = {
  classrooms: "name",
  students: "lastName",
  homework: "title",
  exams: "title",
  dailyNotes: "content",
  attendance: "description",
  examResults: "note",
  lessonContent: "topic",
} as const satisfies Partial<Record<SyncTable, string>>;
type EditedTable = keyof typeof TEXT_FIELDS;
export const EDITED_TABLES = Object.keys(TEXT_FIELDS) as EditedTable[];

const DATES = ["2026-10-03", "2026-10-04", "2026-10-05"];
export const TOPICS = ["t1", "t2", "t3", "t4"];

/** Whatever table it is from. */
export type Row = SyncedEntity & { [field: string]: unknown };

export function textOf(table: SyncTable, row: Row): string | undefined {
  const text = row[Reflect.get(TEXT_FIELDS, table)];
  return typeof text === "string" ? text : undefined;
}

/** The same on every device, whatever ids the rows have. */
export function thingOf(table: SyncTable, row: Row): string {
  if (table === "attendance") return `attendance ${row.date} ${row.studentId}`;
  if (table === "examResults") return `examResults ${row.examId} ${row.studentId}`;
  return `${table} ${row.id}`;
}

/** A teacher who does one thing after another, as the screens would store it. */
export class TeacherHand {
  readonly #db: LocalDatabase;
  readonly #dice: Dice;
  readonly #history: History;

  /** Whether she records attendance as the roll call does: who isn't marked gets a row too, as present. */
  readonly #callsRoll: boolean;

  constructor(db: LocalDatabase, dice: Dice, history: History, callsRoll: boolean) {
    this.#db = db;
    this.#dice = dice;
    this.#history = history;
    this.#callsRoll = callsRoll;
  }

  async doSomething(): Promise<void> {
    const table = this.#dice.pick(EDITED_TABLES);
    if (table === "lessonContent") return this.#planLesson();
    if (table === "dailyNotes" && this.#dice.chance(0.7)) return this.#writeDailyNote();
    const rows = await this.#visibleRows(table);
    const row = rows.length ? this.#dice.pick(rows) : undefined;
    const deed = this.#dice.roll();
    if (row && deed < 0.15 && table !== "classrooms") return this.#delete(table, row);
    if (row && deed < 0.65) return this.#edit(table, row);
    await this.#add(table);
  }

  /** With all that belongs to it. */
  async deleteClassroom(): Promise<void> {
    const classrooms = (await this.#db.classrooms.orderBy("id").toArray()).filter(isLive);
    if (classrooms.length < 2) return;
    const classroom = this.#dice.pick(classrooms);
    this.#history.latest = `classrooms ${classroom.id} deleted`;
    await this.#db.transaction("rw", ["classrooms", ...CLASSROOM_CHILD_TABLES], async () => {
      await markClassroom(classroom, isLive, now(), this.#db);
    });
  }

  async bringBackClassrooms(): Promise<void> {
    await this.#db.transaction("rw", ["classrooms", ...CLASSROOM_CHILD_TABLES], async () => {
      for (const classroom of await this.#db.classrooms.orderBy("id").toArray()) {
        if (isLive(classroom) || !isTeacherTombstone(classroom)) continue;
        this.#history.latest = `classrooms ${classroom.id} brought back`;
        await bringBack(classroom, this.#db);
      }
    });
  }

  #table(name: EditedTable) {
    return this.#db.table<Row, string>(name);
  }

  async #liveRows(name: EditedTable): Promise<Row[]> {
    return (await this.#table(name).orderBy("id").toArray()).filter(isLive);
  }

  /** A result is seen with its exam, and that may come later. */
  async #visibleRows(name: EditedTable): Promise<Row[]> {
    const rows = await this.#liveRows(name);
    if (name !== "examResults") return rows;
    const exams = new Set((await this.#liveRows("exams")).map(({ id }) => id));
    return rows.filter(({ examId }) => exams.has(String(examId)));
  }

  async #edit(table: EditedTable, row: Row): Promise<void> {
    if (this.#callsRoll && table === "attendance" && this.#dice.chance(0.3)) return this.#markPresent(row);
    const text = this.#history.write(thingOf(table, row), textOf(table, row));
    const absence = table === "attendance" && { status: "absent" };
    const next = { ...row, ...absence, [TEXT_FIELDS[table]]: text, updatedAt: now() };
    await putStamped(this.#table(table), next, row);
  }

  /** Takes an absence back. */
  async #markPresent(row: Row): Promise<void> {
    if (row.status === "present") return;
    this.#history.delete(thingOf("attendance", row), textOf("attendance", row));
    const { description, ...mark } = row;
    await putStamped(this.#table("attendance"), { ...mark, status: "present", updatedAt: now() }, row);
  }

  async #delete(table: EditedTable, row: Row): Promise<void> {
    this.#history.delete(thingOf(table, row), textOf(table, row));
    const time = now();
    await putStamped(this.#table(table), { ...row, deletedAt: time, updatedAt: time }, row);
  }

  async #add(table: EditedTable): Promise<void> {
    const place = await this.#newPlace(table);
    if (!place) return;
    const stored = (await this.#liveRows(table)).find((row) => thingOf(table, row) === thingOf(table, place));
    if (stored) return this.#edit(table, stored);
    const text = this.#history.write(thingOf(table, place), undefined);
    await addStamped(this.#table(table), { ...place, [TEXT_FIELDS[table]]: text });
    if (this.#callsRoll && table === "attendance") await this.#leavePresent(place);
  }

  /** All others of the day who have no row yet. */
  async #leavePresent({ classroomId, date }: Row): Promise<void> {
    const day = (await this.#liveRows("attendance")).filter((row) => row.date === date);
    const marked = new Set(day.map(({ studentId }) => studentId));
    for (const student of await this.#liveRows("students")) {
      if (student.classroomId !== classroomId || marked.has(student.id)) continue;
      const row = { ...createBaseEntity(), classroomId, studentId: student.id, date, status: "present" };
      await addStamped(this.#table("attendance"), row);
    }
  }

  /** Null where a student or an exam has to come first. */
  async #newPlace(table: EditedTable): Promise<Row | null> {
    const row: Row = { ...createBaseEntity() };
    if (table === "students" || table === "homework" || table === "exams") {
      const [classroom] = await this.#liveRows("classrooms");
      return classroom ? { ...row, classroomId: classroom.id } : null;
    }
    const students = table === "classrooms" ? [] : await this.#liveRows("students");
    if (!students.length) return null;
    const { id: studentId, classroomId } = this.#dice.pick(students);
    if (table === "attendance") {
      return { ...row, classroomId, studentId, date: this.#dice.pick(DATES), status: "absent" };
    }
    const exams = await this.#liveRows("exams");
    return exams.length ? { ...row, studentId, examId: this.#dice.pick(exams).id, level: "good" } : null;
  }

  async #writeDailyNote(): Promise<void> {
    const [classroom] = await this.#liveRows("classrooms");
    if (!classroom) return;
    const place = { classroomId: classroom.id, date: this.#dice.pick(DATES) };
    const id = dailyNoteId(place) ?? "";
    const stored = (await this.#liveRows("dailyNotes")).find((row) => row.id === id);
    const content = this.#history.write(`dailyNotes ${id}`, stored && textOf("dailyNotes", stored));
    await putDeterministic(this.#db.dailyNotes, id, { ...place, content });
  }

  /** Edits the text of a topic, takes that back, or moves topics about. */
  async #planLesson(): Promise<void> {
    const table = this.#db.lessonContent;
    const topics = (await table.orderBy("id").toArray()).filter(isLive);
    if (!topics.length) return;
    if (this.#dice.chance(0.4)) {
      const order = topics.map(() => this.#dice.between(0, 9));
      const updatedAt = now();
      await bulkPutStamped(table, topics, (topic) => ({
        ...topic,
        teacherPlanOrder: order[topics.indexOf(topic)],
        updatedAt,
      }));
      return;
    }
    const topic = this.#dice.pick(topics);
    if (isTeacherOwned(topic) && this.#dice.chance(0.3)) {
      this.#history.delete(`lessonContent ${topic.id}`, topic.topic);
      await putStamped(table, { ...revertedToOriginal(topic), updatedAt: now() }, topic);
      return;
    }
    const text = this.#history.write(`lessonContent ${topic.id}`, topic.topic);
    const originalSnapshot = topic.originalSnapshot ?? pickSessionContent(topic);
    const next: LessonContent = {
      ...topic,
      topic: text,
      editsByTeacher: true,
      originalSnapshot,
      updatedAt: now(),
    };
    await putStamped(table, next, topic);
  }
}
