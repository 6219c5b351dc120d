import { expect, test } from "vitest";
import { createBaseEntity, weeklyScheduleId } from "@/store/core/ids";
import type { Classroom, WeeklySchedule, WeekParity } from "@/store/core/records";
import { buildTeacherWeek } from "./teacher-week";

/** A Monday in the week that began on Saturday, 7 November. */
const now = new Date(2026, 10, 9);
const ODD_NOW = "2026-11-07";
const EVEN_NOW = "2026-10-31";

function classroom(id: string, fields: Partial<Classroom> = {}): Classroom {
  return {
    ...createBaseEntity(),
    createdAt: `2026-09-01T00:00:00.000Z ${id}`,
    id,
    name: id,
    grade: 7,
    academicYear: "",
    isActive: false,
    ...fields,
  };
}

function row(
  classroomId: string,
  lessonOrder: number,
  weekParity?: WeekParity,
  dayOfWeek = 1,
): WeeklySchedule {
  const slot = { classroomId, dayOfWeek, lessonOrder, subjectId: "math", ...(weekParity && { weekParity }) };
  return { ...createBaseEntity(), ...slot, id: String(weeklyScheduleId(slot)) };
}

const build = (classrooms: Classroom[], schedules: WeeklySchedule[]) =>
  buildTeacherWeek({ classrooms, schedules, subjects: [{ id: "math", name: "ریاضی" }], now });

test.each([
  ["two weekly lessons", undefined, undefined, true],
  ["a weekly lesson and one of the next week", undefined, "odd", true],
  ["lessons of the two weeks", "odd", "odd", false],
  ["lessons of the same week under other names", "odd", "even", true],
] as const)("a clash: %s", (_, weekOfA, weekOfB, clashes) => {
  const classrooms = [
    classroom("a", { rotationAnchor: ODD_NOW }),
    classroom("b", { rotationAnchor: EVEN_NOW }),
  ];
  const week = build(classrooms, [row("a", 2, weekOfA), row("b", 2, weekOfB)]);
  expect([week.conflictCount, week.days[0]?.cells[1]?.conflict]).toEqual([Number(clashes), clashes]);
  expect(week.lessonNumbers).toEqual([1, 2]);
  expect(week.days.map((day) => day.cells.length)).toEqual([2, 2, 2, 2, 2]);
});

test("two weeks of one classroom never clash, and this week's lesson comes first", () => {
  const week = build(
    [classroom("a", { rotationAnchor: EVEN_NOW })],
    [row("a", 1, "odd"), row("a", 1, "even")],
  );
  expect(week.conflictCount).toBe(0);
  expect(week.days[0]?.cells[0]?.entries).toMatchObject([
    { weekParity: "even", thisWeek: true, nextWeek: false },
    { weekParity: "odd", thisWeek: false, nextWeek: true },
  ]);
});

test("a classroom with odd or even lessons but no anchor is in its odd week", () => {
  const week = build([classroom("a")], [row("a", 1, "odd"), row("a", 2, "even"), row("a", 3)]);
  expect(week.classes).toMatchObject([{ hasAnchor: false, currentParity: "odd" }]);
  expect(week.hasRotating).toBe(true);
  const flags = week.days[0]?.cells.flatMap(({ entries }) =>
    entries.map((entry) => [entry.thisWeek, entry.nextWeek]),
  );
  expect(flags).toEqual([
    [true, false],
    [false, true],
    [true, true],
  ]);
});

test("only current classrooms and school days count", () => {
  const classrooms = [classroom("a"), classroom("old", { archivedAt: "2026-06-01" })];
  const deleted = { ...row("a", 5), deletedAt: "2026-10-01" };
  const week = build(classrooms, [row("a", 1), deleted, row("a", 6, undefined, 6), row("old", 7)]);
  expect(week).toMatchObject({ lessonNumbers: [1], sessionCount: 1, classes: [{ id: "a" }] });
});

test("classrooms take their colours in order and begin again after ten", () => {
  const ids = [..."abcdefghijk"];
  const { classes } = build(ids.map((id) => classroom(id)).reverse(), []);
  expect(classes.map(({ id }) => id)).toEqual(ids);
  expect(classes[1]?.tone).toBe("ember");
  expect(classes[10]?.tone).toBe("ocean");
});

test("the school's name shows only while the classroom is linked to it", () => {
  const schoolLink = {
    organizationId: "o",
    organizationName: "دبستان امید",
    orgClassroomId: "c",
    linkId: "l",
    assignmentId: "a",
    kind: "homeroom" as const,
    linkedAt: "2026-09-01",
  };
  const unlinked = { ...schoolLink, unlinkedAt: "2026-10-01" };
  const { classes } = build([classroom("a", { schoolLink }), classroom("b", { schoolLink: unlinked })], []);
  expect(classes.map((each) => each.schoolName)).toEqual(["دبستان امید", undefined]);
});
