import { now } from "@/store/core/ids";
import type { Student, StudentNote } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { getTodayString } from "@/store/rules/dates";

export type BehaviorKind = "positive" | "negative";

export type BehaviorNote = StudentNote & { type: BehaviorKind };

/** Neither is a general note, nor one of a type that only a newer version knows. */
export function isBehavior(note: StudentNote): note is BehaviorNote {
  return note.type === "positive" || note.type === "negative";
}

/** A point is a note with a fixed title; `withoutReason` is the content of one that was given without a word. */
export const POINT_TEXTS: Readonly<Record<BehaviorKind, { title: string; withoutReason: string }>> = {
  positive: { title: "امتیاز مثبت", withoutReason: "امتیاز مثبت ثبت شد" },
  negative: { title: "امتیاز منفی", withoutReason: "امتیاز منفی ثبت شد" },
};

const NOT_FOUND = "StudentNote not found";

export const behaviorService = {
  /** A general note about a student. Only an explicit `true` shows it to the principal. */
  addNote(studentId: string, content: string, title = "", forPrincipal = false): Promise<StudentNote> {
    return repositories.studentNote.create({
      studentId,
      title: title.trim() || "یادداشت",
      content,
      type: "general",
      date: now(),
      forPrincipal,
    });
  },

  async setForPrincipal(noteId: string, flag: boolean): Promise<StudentNote> {
    const note = await repositories.studentNote.getById(noteId);
    if (!note) throw new Error(NOT_FOUND);
    if (note.type !== "general") throw new Error("Only general notes can be shared");
    return repositories.studentNote.update({ id: noteId, forPrincipal: flag === true });
  },

  addPositivePoint(studentId: string, reason?: string): Promise<StudentNote> {
    return this.addPoint(studentId, "positive", reason);
  },

  addNegativePoint(studentId: string, reason?: string): Promise<StudentNote> {
    return this.addPoint(studentId, "negative", reason);
  },

  addPoint(studentId: string, kind: BehaviorKind, reason = ""): Promise<StudentNote> {
    const { title, withoutReason } = POINT_TEXTS[kind];
    const content = reason.trim() || withoutReason;
    return repositories.studentNote.create({ studentId, title, content, type: kind, date: now() });
  },

  /** One after another: points given before a failure stay. */
  async addPointsBulk(
    studentIds: readonly string[],
    kind: BehaviorKind,
    reason?: string,
  ): Promise<StudentNote[]> {
    const notes: StudentNote[] = [];
    for (const studentId of studentIds) notes.push(await this.addPoint(studentId, kind, reason));
    return notes;
  },

  /** Gives the number of notes that are gone; a refused one isn't among them. */
  async undoPoints(noteIds: readonly string[]): Promise<number> {
    return (await repositories.studentNote.softDeleteMany(noteIds)).deleted;
  },

  /** Whoever gets a point that is given to all present students: also the late ones, and everybody before attendance is taken. */
  async bulkTargets(classroomId: string): Promise<Student[]> {
    const [students, day] = await Promise.all([
      repositories.student.getByClassroomId(classroomId),
      repositories.attendance.getByDate(classroomId, getTodayString()),
    ]);
    const absent = new Set(day.filter(({ status }) => status === "absent").map((row) => row.studentId));
    return students.filter((student) => student.isActive !== false && !absent.has(student.id));
  },

  getTimeline(studentId: string): Promise<StudentNote[]> {
    return repositories.studentNote.getByStudentId(studentId);
  },

  /** An emptied point gets its fixed text back; an emptied general note keeps its content. */
  async updateNote(noteId: string, content = ""): Promise<StudentNote> {
    const text = content.trim();
    if (text) return repositories.studentNote.update({ id: noteId, content: text });
    const note = await repositories.studentNote.getById(noteId);
    if (!note) throw new Error(NOT_FOUND);
    const fixed = note.type === "general" ? note.content : POINT_TEXTS[note.type].withoutReason;
    return repositories.studentNote.update({ id: noteId, content: fixed });
  },

  deleteNote(noteId: string): Promise<void> {
    return repositories.studentNote.delete(noteId);
  },
};
