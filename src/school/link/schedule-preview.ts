import { currentTime } from "@/platform/clock";
import { listClassrooms } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import type { Classroom } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { currentClassroomsOf } from "@/store/rules/classrooms";
import {
  classroomSchoolLinkOf,
  isSchoolLinkActive,
  scheduleBaseOf,
  withScheduleBase,
} from "@/store/rules/school-link";
import type { SchoolSchedule } from "@/store/rules/school-schedule";
import { applySlotEdit } from "@/timetable/model/teacher-week-data";
import {
  type AcceptScheduleMode,
  conflictsAfter,
  planAcceptSchedule,
  planScheduleChange,
  type ScheduleConflict,
  type SchedulePlan,
  slotEditsFor,
} from "./schedule-plan";

export interface SchedulePreview {
  plan: SchedulePlan;
  conflicts: ScheduleConflict[];
  /** The classroom has lessons already. */
  hasOwnSessions: boolean;
  subjectNames: ReadonlyMap<string, string>;
}

/** `target` may be a classroom that is still to be made, `endingId` one that ends with the acceptance. */
export async function previewAcceptSchedule(
  school: SchoolSchedule,
  mode: AcceptScheduleMode,
  target: Classroom,
  now: Date = currentTime(),
  endingId?: string,
): Promise<SchedulePreview> {
  const week = await readWeek();
  const stored = week.classrooms.find(({ id }) => id === target.id);
  const rows = week.rows.filter(({ classroomId }) => classroomId === target.id);
  const sharedAnchor = await repositories.classroom.getSharedAnchor([target.id]);
  const plan = planAcceptSchedule({
    school,
    mode,
    target: stored,
    sharedAnchor,
    targetId: target.id,
    rows,
    now,
  });
  const classrooms = week.classrooms.filter(({ id }) => id !== endingId);
  return previewOf({ ...week, classrooms }, stored ?? target, plan, now);
}

/** Null when the classroom isn't linked any more. */
export async function previewScheduleChange(
  classroomId: string,
  next: SchoolSchedule,
  now: Date = currentTime(),
): Promise<SchedulePreview | null> {
  const target = await linkedClassroom(classroomId);
  if (!target) return null;
  const week = await readWeek();
  const rows = week.rows.filter((row) => row.classroomId === classroomId);
  const base = scheduleBaseOf(classroomSchoolLinkOf(target));
  const sharedAnchor = await repositories.classroom.getSharedAnchor([classroomId]);
  return previewOf(week, target, planScheduleChange({ base, next, target, sharedAnchor, rows, now }), now);
}

/** Stores all of the plan or nothing. */
export function applyAcceptSchedule(
  classroomId: string,
  school: SchoolSchedule,
  mode: AcceptScheduleMode,
  now: Date = currentTime(),
): Promise<SchedulePlan> {
  return db.transaction("rw", db.classrooms, db.weeklySchedules, async () => {
    const target = await repositories.classroom.getById(classroomId);
    if (!target) throw new Error("کلاس پیدا نشد");
    const rows = await repositories.weeklySchedule.getByClassroomId(classroomId);
    const sharedAnchor = await repositories.classroom.getSharedAnchor([classroomId]);
    const plan = planAcceptSchedule({
      school,
      mode,
      target,
      sharedAnchor,
      targetId: classroomId,
      rows,
      now,
    });
    await applyPlan(target, plan);
    return plan;
  });
}

/** Stores all of the change, and that it was taken over, or nothing. Null when the classroom isn't linked any more. */
export function applyScheduleChange(
  classroomId: string,
  next: SchoolSchedule,
  now: Date = currentTime(),
): Promise<SchedulePlan | null> {
  return db.transaction("rw", db.classrooms, db.weeklySchedules, async () => {
    const target = await linkedClassroom(classroomId);
    if (!target) return null;
    const rows = await repositories.weeklySchedule.getByClassroomId(classroomId);
    const base = scheduleBaseOf(classroomSchoolLinkOf(target));
    const sharedAnchor = await repositories.classroom.getSharedAnchor([classroomId]);
    const plan = planScheduleChange({ base, next, target, sharedAnchor, rows, now });
    await applyPlan(target, plan);
    await repositories.classroom.writeSchoolLink(classroomId, (copy) => withScheduleBase(copy, next.cells));
    return plan;
  });
}

async function applyPlan({ id, rotationAnchor }: Classroom, { setAnchor, targets }: SchedulePlan) {
  if (setAnchor && !rotationAnchor) await repositories.classroom.update({ id, rotationAnchor: setAnchor });
  for (const edit of targets.flatMap(slotEditsFor)) await applySlotEdit(id, edit);
}

async function linkedClassroom(id: string): Promise<Classroom | null> {
  const classroom = await repositories.classroom.getById(id);
  return isSchoolLinkActive(classroomSchoolLinkOf(classroom)) ? classroom : null;
}

type TeacherWeekRows = Awaited<ReturnType<typeof readWeek>>;

async function readWeek() {
  const { subject, weeklySchedule } = repositories;
  const [allClassrooms, subjects] = await Promise.all([listClassrooms(), subject.getAll()]);
  const classrooms = currentClassroomsOf(allClassrooms);
  const rows = await Promise.all(classrooms.map(({ id }) => weeklySchedule.getByClassroomId(id)));
  return { classrooms, subjects, rows: rows.flat() };
}

function previewOf(
  { classrooms, subjects, rows }: TeacherWeekRows,
  target: Classroom,
  plan: SchedulePlan,
  now: Date,
): SchedulePreview {
  return {
    plan,
    conflicts: conflictsAfter({ classrooms, target, rows, plan, subjects, now }),
    hasOwnSessions: rows.some(({ classroomId }) => classroomId === target.id),
    subjectNames: new Map(subjects.map(({ id, name }) => [id, name])),
  };
}
