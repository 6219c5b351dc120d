import { requireActiveClassroom } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import type { Subject, WeeklySchedule, WeekParity } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { getAnchorForParity, getCurrentWeekParity } from "@/store/rules/parity";
import { subjectsForClassroom } from "@/store/rules/subject-filters";
import {
  buildGridsFromSchedule,
  createEmptyGrid,
  gridsToScheduleItems,
  type ScheduleGrids,
} from "@/timetable/model/schedule-grids";

export interface StoredTimetable {
  classroomId: string;
  grade: number;
  subjects: Subject[];
  grids: ScheduleGrids;
  isRotating: boolean;
  currentWeekParity: WeekParity;
}

/** The active classroom's timetable. */
export async function loadTimetable(): Promise<StoredTimetable> {
  const classroom = await requireActiveClassroom();
  const [subjects, rows] = await Promise.all([
    repositories.subject.getByGrade(classroom.grade),
    repositories.weeklySchedule.getByClassroomId(classroom.id),
  ]);
  const isRotating = Boolean(classroom.rotationAnchor);
  // Odd and even lessons can arrive before their anchor does: neither week may lose the lessons that both share.
  const hasTwoWeeks = isRotating || rows.some((row) => isInGrid(row) && row.weekParity);
  return {
    classroomId: classroom.id,
    grade: classroom.grade,
    subjects: subjectsForClassroom(subjects, classroom),
    grids: buildGridsFromSchedule(rows, hasTwoWeeks),
    isRotating,
    currentWeekParity: getCurrentWeekParity(classroom.rotationAnchor) ?? "odd",
  };
}

type TimetableToSave = Pick<StoredTimetable, "classroomId" | "grids" | "isRotating" | "currentWeekParity">;

/** The lessons and the classroom's anchor change together: one without the other would show the wrong week. */
export function saveTimetable({
  classroomId,
  grids,
  isRotating,
  currentWeekParity,
}: TimetableToSave): Promise<void> {
  return db.transaction("rw", db.weeklySchedules, db.classrooms, async () => {
    const classroom = await repositories.classroom.getById(classroomId);
    if (!classroom) throw new Error("Classroom not found");
    const stored = await repositories.weeklySchedule.getByClassroomId(classroomId);
    // The editor can't show a sixth lesson, so it must not drop one either.
    const unseen = stored
      .filter((row) => !isInGrid(row))
      .map((row) => ({ ...row, weekParity: row.weekParity ?? null }));
    const items = gridsToScheduleItems(grids, classroomId, isRotating);
    await repositories.weeklySchedule.replaceSchedule(classroomId, [...items, ...unseen]);
    const change = rotationAnchorChange(classroom.rotationAnchor, isRotating, currentWeekParity);
    if (change) await repositories.classroom.update({ id: classroomId, ...change });
  });
}

/** An anchor stays as it is while the weeks alternate: a new one could turn odd and even round for the rest of the year. */
export function rotationAnchorChange(
  storedAnchor: string | undefined,
  isRotating: boolean,
  wantedWeek: WeekParity,
  date?: Date,
): { rotationAnchor: string | undefined } | undefined {
  if (isRotating === Boolean(storedAnchor)) return undefined;
  return { rotationAnchor: isRotating ? getAnchorForParity(wantedWeek, date) : undefined };
}

function isInGrid({ dayOfWeek, lessonOrder }: WeeklySchedule): boolean {
  return createEmptyGrid().some((cell) => cell.dayOfWeek === dayOfWeek && cell.lessonOrder === lessonOrder);
}
