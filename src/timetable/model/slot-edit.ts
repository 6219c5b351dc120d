import { weeklyScheduleId } from "@/store/core/ids";
import type { WeeklySchedule, WeekParity } from "@/store/core/records";

/** One change of one lesson of one classroom. */
export type SlotEdit = {
  dayOfWeek: number;
  lessonOrder: number;
  weeks: WeekParity | "every";
} & ({ kind: "set"; subjectId: string } | { kind: "remove" });

/** A row to write; null stands for every week. */
type SlotRow = Pick<
  WeeklySchedule,
  "classroomId" | "dayOfWeek" | "lessonOrder" | "subjectId" | "startTime" | "endTime"
> & { weekParity: WeekParity | null };

export interface SlotEditPlan {
  put: SlotRow[];
  /** Ids of rows to delete. */
  remove: string[];
}

/** The subject of each week in one place of the timetable; empty where there is none. */
export function slotSubjects(
  rows: readonly WeeklySchedule[],
  classroomId: string,
  dayOfWeek: number,
  lessonOrder: number,
): Record<WeekParity, string> {
  const slotRows = rowsOfSlot(rows, classroomId, dayOfWeek, lessonOrder);
  const subjectOf = (week: WeekParity) =>
    (slotRows.find((row) => row.weekParity === week) ?? slotRows.find((row) => !row.weekParity))?.subjectId ??
    "";
  return { odd: subjectOf("odd"), even: subjectOf("even") };
}

/** What has to be written and deleted for an edit. A lesson held in both weeks is one row, at the id that its place gives. */
export function planSlotEdit(
  rows: readonly WeeklySchedule[],
  classroomId: string,
  edit: SlotEdit,
): SlotEditPlan {
  const { dayOfWeek, lessonOrder, weeks } = edit;
  const before = slotSubjects(rows, classroomId, dayOfWeek, lessonOrder);
  const subjectId = edit.kind === "set" ? edit.subjectId : "";
  const odd = weeks === "even" ? before.odd : subjectId;
  const even = weeks === "odd" ? before.even : subjectId;
  if (odd === before.odd && even === before.even) return { put: [], remove: [] };

  const slotRows = rowsOfSlot(rows, classroomId, dayOfWeek, lessonOrder);
  const timed = slotRows.find((row) => row.startTime || row.endTime);
  const wanted = (
    odd === even
      ? [{ weekParity: null, subjectId: odd }]
      : [
          { weekParity: "odd" as const, subjectId: odd },
          { weekParity: "even" as const, subjectId: even },
        ]
  )
    .filter((lesson) => lesson.subjectId !== "")
    .map(
      (lesson): SlotRow => ({
        classroomId,
        dayOfWeek,
        lessonOrder,
        ...lesson,
        ...(timed?.startTime && { startTime: timed.startTime }),
        ...(timed?.endTime && { endTime: timed.endTime }),
      }),
    );

  const isInPlace = (row: WeeklySchedule) => weeklyScheduleId(row) === row.id;
  const isOfWeeks = (row: WeeklySchedule, lesson: SlotRow) => (row.weekParity ?? null) === lesson.weekParity;
  return {
    put: wanted.filter(
      (lesson) =>
        !slotRows.some(
          (row) => isInPlace(row) && isOfWeeks(row, lesson) && row.subjectId === lesson.subjectId,
        ),
    ),
    remove: slotRows
      .filter((row) => !isInPlace(row) || !wanted.some((lesson) => isOfWeeks(row, lesson)))
      .map((row) => row.id),
  };
}

function rowsOfSlot(
  rows: readonly WeeklySchedule[],
  classroomId: string,
  dayOfWeek: number,
  lessonOrder: number,
): WeeklySchedule[] {
  return rows.filter(
    (row) =>
      !row.deletedAt &&
      row.classroomId === classroomId &&
      row.dayOfWeek === dayOfWeek &&
      row.lessonOrder === lessonOrder,
  );
}
