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
  const place = { dayOfWeek, lessonOrder };
  return db.transaction("rw", db.weeklySchedules, async () => {
    await applySlotEdit(classroomId, { kind: "set", ...place, subjectId, weeks });
    if (subjectId !== entry.subjectId) return;
    const rows = await repositories.weeklySchedule.getByClassroomId(classroomId);
    const held = slotSubjects(rows, classroomId, dayOfWeek, lessonOrder);
    for (const week of ["odd", "even"] as const) {
      const isLeft = includesWeek(entry.weekParity ?? "every", week) && !includesWeek(weeks, week);
      // Since the entry was opened, another lesson may have taken its place there.
      if (isLeft && held[week] === subjectId) {
        await applySlotEdit(classroomId, { kind: "remove", ...place, weeks: week });
      }
    }
  });
}

function includesWeek(weeks: Weeks, week: "odd" | "even"): boolean {
  return weeks === "every" || weeks === week;
}
