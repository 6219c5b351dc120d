import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import { type SlotEdit, slotSubjects } from "@/timetable/model/slot-edit";
import type { TeacherWeekEntry } from "@/timetable/model/teacher-week";
import { applySlotEdit } from "@/timetable/model/teacher-week-data";

type Weeks = SlotEdit["weeks"];

/**
 * Changes a lesson's subject or weeks. A lesson that keeps its subject leaves the weeks that are no longer chosen:
 * setting it in the odd weeks alone would change nothing for one that was held every week.
 */
export function saveLesson(entry: TeacherWeekEntry, subjectId: string, weeks: Weeks): Promise<void> {
  const { classroomId, dayOfWeek, lessonOrder } = entry;
  return db.transaction("rw", db.weeklySchedules, async () => {
    await applySlotEdit(classroomId, { kind: "set", dayOfWeek, lessonOrder, subjectId, weeks });
    if (subjectId === entry.subjectId) await removeLesson(entry, weeks);
  });
}

/** Takes a lesson out of all its weeks, or out of those that aren't `kept`. */
export function removeLesson(entry: TeacherWeekEntry, kept?: Weeks): Promise<void> {
  const { classroomId, dayOfWeek, lessonOrder, subjectId, weekParity = "every" } = entry;
  return db.transaction("rw", db.weeklySchedules, async () => {
    const rows = await repositories.weeklySchedule.getByClassroomId(classroomId);
    const held = slotSubjects(rows, classroomId, dayOfWeek, lessonOrder);
    const [first, second] = (["odd", "even"] as const).filter((week) => {
      const isLeft = includesWeek(weekParity, week) && !(kept && includesWeek(kept, week));
      // Since the entry was opened, another lesson may have taken its place there.
      return isLeft && held[week] === subjectId;
    });
    if (!first) {
      // Two devices may have left it there under the lessons of single weeks, which hold both of its weeks.
      const own = rows.find(({ id }) => id === entry.scheduleId);
      if (!kept && own?.subjectId === subjectId) await repositories.weeklySchedule.delete(own.id);
      return;
    }
    const weeks = second ? "every" : first;
    await applySlotEdit(classroomId, { kind: "remove", dayOfWeek, lessonOrder, weeks });
  });
}

function includesWeek(weeks: Weeks, week: "odd" | "even"): boolean {
  return weeks === "every" || weeks === week;
}
