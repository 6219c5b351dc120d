import { createBaseEntity, weeklyScheduleId } from "@/store/core/ids";
import type { Classroom, Subject, WeeklySchedule, WeekParity } from "@/store/core/records";
import { getAnchorForParity, getCurrentWeekParity } from "@/store/rules/parity";
import type { ScheduleCell, SchoolSchedule } from "@/store/rules/school-schedule";
import { compareText } from "@/store/rules/text-order";
import type { SlotEdit } from "@/timetable/model/slot-edit";
import { buildTeacherWeek } from "@/timetable/model/teacher-week";

/*
 * How a school's timetable meets the teacher's own: what of it is written, what stays hers, and which of her
 * lessons then clash.
 */

/** The school fills only empty lessons, or its timetable takes the place of the classroom's, or nothing is written. */
export type AcceptScheduleMode = "add" | "replace" | "keep";
export const DEFAULT_ACCEPT_MODE: AcceptScheduleMode = "add";

/** The subject of each week; empty where there is none. */
type SlotValue = Record<WeekParity, string>;

export interface SlotChange {
  dayOfWeek: number;
  lessonOrder: number;
  week: WeekParity | "every";
  /** Subjects; empty for none. */
  from: string;
  to: string;
}

interface SlotTarget {
  dayOfWeek: number;
  lessonOrder: number;
  after: SlotValue;
}

export interface SchedulePlan {
  targets: SlotTarget[];
  /** The classroom begins to alternate. */
  setAnchor?: string;
  written: SlotChange[];
  /** What the school wants and the teacher's own lesson prevents. */
  keptMine: SlotChange[];
  /** Lessons that the teacher had changed and the school replaces. */
  overridesMine: SlotChange[];
}

export interface ScheduleConflict {
  dayOfWeek: number;
  lessonOrder: number;
  /** Their names. */
  otherClasses: string[];
}

type PlannedClassroom = Pick<Classroom, "rotationAnchor">;

const WEEKS = ["odd", "even"] as const;

export function planAcceptSchedule(input: {
  school: SchoolSchedule;
  mode: AcceptScheduleMode;
  /** None while the classroom is still to be made. */
  target: PlannedClassroom | undefined;
  sharedAnchor?: string | undefined;
  targetId: string;
  rows: readonly WeeklySchedule[];
  now: Date;
}): SchedulePlan {
  const { school, mode, targetId } = input;
  const rows = input.rows.filter((row) => row.classroomId === targetId);
  const draft = new PlanDraft(rows);
  if (mode === "keep") return draft.finish();
  const { align, setAnchor } = alignWeeks(school.cells, school.rotationAnchor, rows, input);
  const wanted = slotValues(align(school.cells));
  if (mode === "replace") {
    for (const slot of new Set([...wanted.keys(), ...draft.current.keys()])) {
      for (const week of WEEKS) draft.write(slot, week, valueAt(wanted, slot)[week]);
    }
    return draft.finish(setAnchor);
  }
  for (const [slot, value] of wanted) {
    for (const week of WEEKS) {
      const own = valueAt(draft.current, slot)[week];
      if (!value[week] || value[week] === own) continue;
      if (own) draft.keptMine.push({ slot, week, from: own, to: value[week] });
      else draft.write(slot, week, value[week]);
    }
  }
  return draft.finish(setAnchor);
}

/** Only where the school has changed its timetable since `base` does anything change. */
export function planScheduleChange(input: {
  base: readonly ScheduleCell[];
  next: SchoolSchedule;
  target: PlannedClassroom;
  sharedAnchor?: string | undefined;
  rows: readonly WeeklySchedule[];
  now: Date;
}): SchedulePlan {
  const { base, next, rows } = input;
  const { align, setAnchor } = alignWeeks([...base, ...next.cells], next.rotationAnchor, rows, input);
  const before = slotValues(align(base));
  const after = slotValues(align(next.cells));
  const draft = new PlanDraft(rows);
  for (const slot of new Set([...before.keys(), ...after.keys()])) {
    for (const week of WEEKS) {
      const from = valueAt(before, slot)[week];
      const to = valueAt(after, slot)[week];
      if (from === to) continue;
      const own = valueAt(draft.current, slot)[week];
      const isMine = own !== "" && own !== from && own !== to;
      if (isMine) (to ? draft.overridesMine : draft.keptMine).push({ slot, week, from: own, to });
      if (to || !isMine) draft.write(slot, week, to);
    }
  }
  return draft.finish(setAnchor);
}

export function slotEditsFor({ after, ...place }: SlotTarget): SlotEdit[] {
  const editOf = (weeks: SlotEdit["weeks"], subjectId: string): SlotEdit =>
    subjectId ? { kind: "set", ...place, weeks, subjectId } : { kind: "remove", ...place, weeks };
  if (after.odd === after.even) return [editOf("every", after.odd)];
  return WEEKS.map((week) => editOf(week, after[week]));
}

/** The lessons in which the teacher would have to be in this classroom and in another one. */
export function conflictsAfter(input: {
  classrooms: readonly Classroom[];
  target: Classroom;
  /** Of all the classrooms. */
  rows: readonly WeeklySchedule[];
  plan: SchedulePlan;
  subjects: readonly Pick<Subject, "id" | "name">[];
  now: Date;
}): ScheduleConflict[] {
  const { target, plan, subjects, now } = input;
  const planned = new Set(plan.targets.map(slotOf));
  const schedules = [
    ...input.rows.filter((row) => row.classroomId !== target.id || !planned.has(slotOf(row))),
    ...plan.targets.flatMap((slot) => rowsOf(target.id, slot)),
  ];
  const classrooms = [
    ...input.classrooms.filter(({ id }) => id !== target.id),
    { ...target, rotationAnchor: plan.setAnchor ?? target.rotationAnchor },
  ];
  const week = buildTeacherWeek({ classrooms, schedules, subjects, now });
  return week.days.flatMap(({ dayOfWeek, cells }) =>
    cells.flatMap(({ lessonOrder, entries }) => {
      const own = entries.filter(({ classroomId }) => classroomId === target.id);
      const others = entries.filter(
        (entry) =>
          entry.classroomId !== target.id &&
          own.some(({ thisWeek, nextWeek }) => (thisWeek && entry.thisWeek) || (nextWeek && entry.nextWeek)),
      );
      if (!others.length) return [];
      return { dayOfWeek, lessonOrder, otherClasses: [...new Set(others.map(({ className }) => className))] };
    }),
  );
}

type Slot = string;
type Values = ReadonlyMap<Slot, SlotValue>;
type DraftChange = Pick<SlotChange, "from" | "to"> & { slot: Slot; week: WeekParity };

const EMPTY: Readonly<SlotValue> = { odd: "", even: "" };
const valueAt = (values: Values, slot: Slot) => values.get(slot) ?? EMPTY;
const slotOf = ({ dayOfWeek, lessonOrder }: Pick<SlotChange, "dayOfWeek" | "lessonOrder">): Slot =>
  `${dayOfWeek}:${lessonOrder}`;

function placeOf(slot: Slot): { dayOfWeek: number; lessonOrder: number } {
  const [dayOfWeek = 0, lessonOrder = 0] = slot.split(":").map(Number);
  return { dayOfWeek, lessonOrder };
}

class PlanDraft {
  readonly current: Values;
  readonly keptMine: DraftChange[] = [];
  readonly overridesMine: DraftChange[] = [];
  readonly #next = new Map<Slot, SlotValue>();

  constructor(rows: readonly WeeklySchedule[]) {
    this.current = slotValues(rows.filter((row) => !row.deletedAt));
  }

  write(slot: Slot, week: WeekParity, subjectId: string): void {
    const value = this.#next.get(slot) ?? { ...valueAt(this.current, slot) };
    this.#next.set(slot, { ...value, [week]: subjectId });
  }

  finish(setAnchor?: string): SchedulePlan {
    const targets: SlotTarget[] = [];
    const written: DraftChange[] = [];
    for (const [slot, after] of this.#next) {
      const before = valueAt(this.current, slot);
      const weeks = WEEKS.filter((week) => before[week] !== after[week]);
      if (!weeks.length) continue;
      targets.push({ ...placeOf(slot), after });
      written.push(...weeks.map((week) => ({ slot, week, from: before[week], to: after[week] })));
    }
    const alternates = targets.some(({ after }) => after.odd !== after.even);
    return {
      targets: targets.sort((a, b) => a.dayOfWeek - b.dayOfWeek || a.lessonOrder - b.lessonOrder),
      ...(setAnchor && alternates && { setAnchor }),
      written: slotChanges(written),
      keptMine: slotChanges(this.keptMine),
      overridesMine: slotChanges(this.overridesMine),
    };
  }
}

/** The same change in both weeks is one. */
function slotChanges(drafts: readonly DraftChange[]): SlotChange[] {
  const changes = drafts.flatMap(({ slot, week, from, to }): SlotChange[] => {
    const twin = drafts.find(
      (other) => other.slot === slot && other.week !== week && other.from === from && other.to === to,
    );
    if (twin && week === "even") return [];
    return [{ ...placeOf(slot), week: twin ? "every" : week, from, to }];
  });
  return changes.sort(
    (a, b) => a.dayOfWeek - b.dayOfWeek || a.lessonOrder - b.lessonOrder || compareText(a.week, b.week),
  );
}

type Cell = Pick<WeeklySchedule, "dayOfWeek" | "lessonOrder" | "subjectId"> & {
  weekParity?: WeekParity | null | undefined;
};

/** What is held in one week only counts more than what is held every week. */
function slotValues(cells: readonly Cell[]): Map<Slot, SlotValue> {
  const values = new Map<Slot, SlotValue>();
  for (const { weekParity, subjectId, ...cell } of cells) {
    if (!weekParity) values.set(slotOf(cell), { odd: subjectId, even: subjectId });
  }
  for (const { weekParity, subjectId, ...cell } of cells) {
    if (weekParity) values.set(slotOf(cell), { ...valueAt(values, slotOf(cell)), [weekParity]: subjectId });
  }
  return values;
}

interface OwnWeeks {
  target: PlannedClassroom | undefined;
  /** That of her other classrooms. */
  sharedAnchor?: string | undefined;
  now: Date;
}

/**
 * The school's odd weeks may be the classroom's even ones. A classroom that doesn't alternate yet takes the weeks of the
 * teacher's other classrooms, without any the school's.
 */
function alignWeeks(
  cells: readonly ScheduleCell[],
  schoolAnchor: string | null,
  rows: readonly WeeklySchedule[],
  { target, sharedAnchor, now }: OwnWeeks,
): { align: (cells: readonly ScheduleCell[]) => readonly ScheduleCell[]; setAnchor?: string } {
  const asTheyAre = (own: readonly ScheduleCell[]) => own;
  if (!cells.some(({ weekParity }) => weekParity)) return { align: asTheyAre };
  const schoolParity = getCurrentWeekParity(schoolAnchor, now) ?? "odd";
  const alternates = target?.rotationAnchor || rows.some((row) => !row.deletedAt && row.weekParity);
  const setAnchor = alternates ? undefined : (sharedAnchor ?? schoolAnchor ?? getAnchorForParity("odd", now));
  const ownParity = getCurrentWeekParity(setAnchor ?? target?.rotationAnchor, now) ?? "odd";
  return {
    align: ownParity === schoolParity ? asTheyAre : (own) => own.map(inOtherWeek),
    ...(setAnchor && { setAnchor }),
  };
}

function inOtherWeek(cell: ScheduleCell): ScheduleCell {
  return cell.weekParity ? { ...cell, weekParity: cell.weekParity === "odd" ? "even" : "odd" } : cell;
}

function rowsOf(classroomId: string, { after, dayOfWeek, lessonOrder }: SlotTarget): WeeklySchedule[] {
  const lessons: Cell[] =
    after.odd === after.even
      ? [{ dayOfWeek, lessonOrder, subjectId: after.odd }]
      : WEEKS.map((weekParity) => ({ dayOfWeek, lessonOrder, subjectId: after[weekParity], weekParity }));
  return lessons
    .filter(({ subjectId }) => subjectId)
    .map(({ weekParity, ...lesson }) => {
      const row = { ...lesson, classroomId, ...(weekParity && { weekParity }) };
      return {
        ...createBaseEntity(),
        ...row,
        id: weeklyScheduleId(row) ?? `${classroomId}:${slotOf(lesson)}`,
      };
    });
}
