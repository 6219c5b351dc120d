import { now } from "@/store/core/ids";
import type { StudentNote } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";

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
};
