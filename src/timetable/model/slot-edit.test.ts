/*
 * Checks which rows an edit of one timetable place writes and which it deletes. `row` builds
 * stored rows under the id that their place gives, and `plan` runs the edit and shortens the
 * result to readable strings. The table covers setting and removing for one week or both; the last
 * test checks the full rows with their times.
 */
import { expect, test } from "vitest";
import { createBaseEntity, weeklyScheduleId } from "@/store/core/ids";
import type { WeeklySchedule, WeekParity } from "@/store/core/records";
import { planSlotEdit, type SlotEdit } from "./slot-edit";

const place = { classroomId: "class", dayOfWeek: 1, lessonOrder: 2 };

/**
 * `fields` is spread last, so a case can replace the derived id, mark the row as deleted or give
 * it times.
 */
function row(
  subjectId: string,
  weekParity?: WeekParity,
  fields: Partial<WeeklySchedule> = {},
): WeeklySchedule {
  const slot = { ...place, subjectId, ...(weekParity && { weekParity }) };
  return { ...createBaseEntity(), ...slot, id: String(weeklyScheduleId(slot)), ...fields };
}

/**
 * Without `set` the edit is a removal. A written row reads "art null" when it holds for every
 * week. Of an id only the piece after the last underscore is kept, such as "odd" or "all"; "x" has
 * no underscore and stays whole.
 */
function plan(rows: WeeklySchedule[], edit: Pick<SlotEdit, "weeks"> & { set?: string }) {
  const { set, weeks } = edit;
  const action = set ? { kind: "set" as const, subjectId: set } : { kind: "remove" as const };
  const { put, remove } = planSlotEdit(rows, "class", { dayOfWeek: 1, lessonOrder: 2, weeks, ...action });
  return [
    put.map((each) => `${each.subjectId} ${each.weekParity}`),
    remove.map((id) => id.split("_").at(-1)),
  ];
}

// Setting art for odd weeks over weekly math gives odd art and even math. Neither has null parity,
// so both are written and the "all" row is deleted. Setting art for every week instead deletes
// nothing, because the new row takes the same id.
test.each([
  ["a lesson for an empty place", [], { set: "art", weeks: "every" }, [["art null"], []]],
  [
    "one week of a weekly lesson",
    [row("math")],
    { set: "art", weeks: "odd" },
    [["art odd", "math even"], ["all"]],
  ],
  ["another weekly lesson", [row("math")], { set: "art", weeks: "every" }, [["art null"], []]],
  [
    "the subject that is there",
    [row("math", "odd"), row("math", "even")],
    { set: "math", weeks: "every" },
    [[], []],
  ],
  [
    "two weeks become one",
    [row("math", "odd"), row("art", "even")],
    { set: "math", weeks: "even" },
    [["math null"], ["odd", "even"]],
  ],
  [
    "one of two weeks",
    [row("math", "odd"), row("art", "even")],
    { set: "sport", weeks: "even" },
    [["sport even"], []],
  ],
  ["no lesson in odd weeks", [row("math")], { weeks: "odd" }, [["math even"], ["all"]]],
  ["no lesson at all", [row("math", "odd"), row("art", "even")], { weeks: "every" }, [[], ["odd", "even"]]],
  ["nothing to remove", [], { weeks: "every" }, [[], []]],
  [
    "a row under an old id moves to its place",
    [row("math", "odd", { id: "x" })],
    { set: "art", weeks: "even" },
    [["math odd", "art even"], ["x"]],
  ],
  [
    "a deleted row counts for nothing",
    [row("math", undefined, { deletedAt: "2026-10-01" })],
    { weeks: "every" },
    [[], []],
  ],
  ["another lesson stays", [row("math", undefined, { lessonOrder: 3 })], { weeks: "every" }, [[], []]],
] as const)("%s", (_, rows, edit, planned) => {
  // The cases are readonly tuples because of `as const`; the spread gives `plan` the mutable array
  // it asks for.
  expect(plan([...rows], edit)).toEqual(planned);
});

// Splitting a weekly lesson must not lose its times: the start time of the one stored row goes to
// both new rows, also to the math that stays in even weeks.
test("a new lesson takes over the times of the place", () => {
  const timed = row("math", undefined, { startTime: "08:00" });
  const edit = { kind: "set", subjectId: "art", dayOfWeek: 1, lessonOrder: 2, weeks: "odd" } as const;
  expect(planSlotEdit([timed], "class", edit).put).toEqual([
    { ...place, subjectId: "art", weekParity: "odd", startTime: "08:00" },
    { ...place, subjectId: "math", weekParity: "even", startTime: "08:00" },
  ]);
});
