import { db } from "@/store/core/db";
import { dailyNoteId, now } from "@/store/core/ids";
import type { DailyNote } from "@/store/core/records";
import { putDeterministic } from "@/store/core/stamped-writes";
import { createId } from "@/store/rules/create-id";
import { byNewestDate } from "@/store/rules/text-order";
import { liveRows } from "./base-repository";

/** One note for each classroom and day. */
export class DexieDailyNoteRepository {
  private readonly table = db.dailyNotes;

  async getByClassroomAndDate(classroomId: string, date: string): Promise<DailyNote | null> {
    const notes = await liveRows(this.table.where("[classroomId+date]").equals([classroomId, date]));
    return notes[0] ?? null;
  }

  /** However late a slow tab stores its text, it doesn't take the place of one that was typed after it. */
  upsert(classroomId: string, date: string, content: string, typedAt = now()): Promise<DailyNote> {
    const note = { classroomId, date, content, updatedAt: typedAt };
    const id = dailyNoteId(note) ?? createId();
    return db.transaction("rw", this.table, async () => {
      const stored = await this.table.get(id);
      return stored && isBetween(stored.updatedAt, typedAt, now())
        ? stored
        : putDeterministic(this.table, id, note);
    });
  }

  async getByClassroom(classroomId: string): Promise<DailyNote[]> {
    return (await liveRows(this.table.where("classroomId").equals(classroomId))).sort(byNewestDate);
  }
}

/** A moment that is still to come was written by a wrong clock, and tells nothing. */
function isBetween(moment: string, start: string, end: string): boolean {
  return Date.parse(start) < Date.parse(moment) && Date.parse(moment) <= Date.parse(end);
}
