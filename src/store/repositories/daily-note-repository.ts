import { db } from "@/store/core/db";
import { dailyNoteId, now } from "@/store/core/ids";
import type { DailyNote } from "@/store/core/records";
import { putTyped } from "@/store/core/stamped-writes";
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

  upsert(classroomId: string, date: string, content: string, typedAt = now()): Promise<DailyNote> {
    const note = { classroomId, date, content, updatedAt: typedAt };
    return putTyped(this.table, dailyNoteId(note) ?? createId(), note);
  }

  async getByClassroom(classroomId: string): Promise<DailyNote[]> {
    return (await liveRows(this.table.where("classroomId").equals(classroomId))).sort(byNewestDate);
  }
}
