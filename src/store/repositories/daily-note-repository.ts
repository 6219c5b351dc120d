import { db } from "@/store/core/db";
import { dailyNoteId } from "@/store/core/ids";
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

  upsert(classroomId: string, date: string, content: string): Promise<DailyNote> {
    const note = { classroomId, date, content };
    return putDeterministic(this.table, dailyNoteId(note) ?? createId(), note);
  }

  async getByClassroom(classroomId: string): Promise<DailyNote[]> {
    return (await liveRows(this.table.where("classroomId").equals(classroomId))).sort(byNewestDate);
  }
}
