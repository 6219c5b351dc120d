import { currentTime } from "@/platform/clock";
import { listClassrooms } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import type { Classroom, Subject, WeeklySchedule } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { currentClassroomsOf } from "@/store/rules/classrooms";
import { subjectsForClassroom } from "@/store/rules/subject-filters";
import { planSlotEdit, type SlotEdit, type SlotEditPlan } from "./slot-edit";
import { buildTeacherWeek, type TeacherWeek } from "./teacher-week";

export interface TeacherWeekData {
  week: TeacherWeek;
  /** The stored lessons of all current classrooms. */
  rows: WeeklySchedule[];
  /** The current ones. */
  classrooms: Classroom[];
  subjectsByClass: Record<string, Pick<Subject, "id" | "name">[]>;
}

export async function loadTeacherWeekData(date: Date = currentTime()): Promise<TeacherWeekData> {
  const { subject, weeklySchedule } = repositories;
  const [allClassrooms, subjects] = await Promise.all([listClassrooms(), subject.getAll()]);
  const classrooms = currentClassroomsOf(allClassrooms);
  const rows = (await Promise.all(classrooms.map(({ id }) => weeklySchedule.getByClassroomId(id)))).flat();
  const subjectsByClass = Object.fromEntries(
    classrooms.map((classroom) => [
      classroom.id,
      subjectsForClassroom(subjects, classroom).map(({ id, name }) => ({ id, name })),
    ]),
  );
  const week = buildTeacherWeek({ classrooms, schedules: rows, subjects, now: date });
  return { week, rows, classrooms, subjectsByClass };
}

/** Carries out one edit and gives back what it wrote. All of it is stored or nothing: half an edit would leave the lesson twice. */
export function applySlotEdit(classroomId: string, edit: SlotEdit): Promise<SlotEditPlan> {
  const { weeklySchedule } = repositories;
  return db.transaction("rw", db.weeklySchedules, async () => {
    const plan = planSlotEdit(await weeklySchedule.getByClassroomId(classroomId), classroomId, edit);
    for (const row of plan.put) await weeklySchedule.create(row);
    for (const id of plan.remove) await weeklySchedule.delete(id);
    return plan;
  });
}
