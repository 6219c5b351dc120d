import { expect, test } from "vitest";
import { createBaseEntity, weeklyScheduleId } from "@/store/core/ids";
import type { Classroom, WeeklySchedule, WeekParity } from "@/store/core/records";
import type { ScheduleCell } from "@/store/rules/school-schedule";
import {
  conflictsAfter,
  planAcceptSchedule,
  planScheduleChange,
  type SchedulePlan,
  slotEditsFor,
} from "./schedule-plan";

/** The Tuesday of a week that is odd for the first anchor and even for the second. */
const NOW = new Date(2026, 9, 6);
const THIS_WEEK = "2026-10-03";
const WEEK_BEFORE = "2026-09-26";

/** Lessons of Saturday: "1 math", "2 art odd". */
function cells(...texts: string[]): ScheduleCell[] {
  return texts.map((text) => {
    const [lesson, subjectId = "", weeks] = text.split(" ");
    const weekParity: WeekParity | null = weeks === "odd" || weeks === "even" ? weeks : null;
    return { dayOfWeek: 1, lessonOrder: Number(lesson), subjectId, weekParity };
  });
}

function rows(classroomId: string, ...texts: string[]): WeeklySchedule[] {
  return cells(...texts).map(({ weekParity, ...lesson }) => {
    const row = { ...lesson, classroomId, ...(weekParity && { weekParity }) };
    return { ...createBaseEntity(), ...row, id: String(weeklyScheduleId(row)) };
  });
}

const show = (changes: SchedulePlan["written"]) =>
  changes.map(({ lessonOrder, week, from, to }) => `${lessonOrder} ${week} ${from}>${to}`);

const targetsOf = ({ targets }: SchedulePlan) =>
  targets.map(({ lessonOrder, after }) => `${lessonOrder} ${after.odd}/${after.even}`);

test.each([
  ["add", ["1 /art", "2 sport/sport"], ["3 every own>math"]],
  ["replace", ["1 /art", "2 sport/sport", "3 math/math", "4 /"], []],
  ["keep", [], []],
] as const)("a school's timetable in the mode %s", (mode, targets, keptMine) => {
  const plan = planAcceptSchedule({
    school: { cells: cells("1 art even", "2 sport", "3 math", "5 same"), rotationAnchor: THIS_WEEK },
    mode,
    target: { rotationAnchor: THIS_WEEK },
    targetId: "class",
    rows: [...rows("class", "3 own", "4 mine", "5 same"), ...rows("other", "1 math")],
    now: NOW,
  });
  expect(targetsOf(plan)).toEqual(targets);
  expect(show(plan.keptMine)).toEqual(keptMine);
  expect(plan.setAnchor).toBeUndefined();
});

test.each([
  ["every week", ["1 art"], undefined, [], "1 art/art", undefined],
  ["the same weeks", ["1 art odd"], THIS_WEEK, [], "1 art/", undefined],
  ["the other weeks", ["1 art odd"], WEEK_BEFORE, [], "1 /art", undefined],
  [
    "lessons that alternate without an anchor",
    ["1 art odd"],
    undefined,
    ["2 math even"],
    "1 art/",
    undefined,
  ],
  ["no alternation yet", ["1 art odd"], undefined, ["2 math"], "1 art/", THIS_WEEK],
  ["alternation on paper only", ["1 art odd", "1 art even"], undefined, [], "1 art/art", undefined],
])("the school's odd weeks meet a classroom with %s", (_, school, rotationAnchor, own, target, setAnchor) => {
  const plan = planAcceptSchedule({
    school: { cells: cells(...school), rotationAnchor: THIS_WEEK },
    mode: "add",
    target: rotationAnchor ? { rotationAnchor } : {},
    targetId: "class",
    rows: rows("class", ...own),
    now: NOW,
  });
  expect(targetsOf(plan)).toEqual([target]);
  expect(plan.setAnchor).toBe(setAnchor);
});

test("a classroom that begins to alternate goes by the weeks of the teacher's other classrooms", () => {
  const plan = planAcceptSchedule({
    school: { cells: cells("1 art odd"), rotationAnchor: THIS_WEEK },
    mode: "add",
    target: {},
    sharedAnchor: WEEK_BEFORE,
    targetId: "class",
    rows: [],
    now: NOW,
  });
  expect(targetsOf(plan)).toEqual(["1 /art"]);
  expect(plan.setAnchor).toBe(WEEK_BEFORE);
});

test("a change touches only what the school has changed, and removes nothing of the teacher's", () => {
  const plan = planScheduleChange({
    base: cells("1 a", "2 a", "3 a", "4 a", "5 a"),
    next: { cells: cells("1 b", "2 b", "5 a"), rotationAnchor: null },
    target: {},
    rows: rows("class", "1 a", "2 mine", "3 a", "4 mine", "5 mine"),
    now: NOW,
  });
  expect(targetsOf(plan)).toEqual(["1 b/b", "2 b/b", "3 /"]);
  expect(show(plan.written)).toEqual(["1 every a>b", "2 every mine>b", "3 every a>"]);
  expect(show(plan.overridesMine)).toEqual(["2 every mine>b"]);
  expect(show(plan.keptMine)).toEqual(["4 every mine>"]);
});

test("an alternating lesson takes two edits, a free one is removed", () => {
  const place = { dayOfWeek: 1, lessonOrder: 2 };
  expect(slotEditsFor({ ...place, after: { odd: "art", even: "" } })).toEqual([
    { ...place, kind: "set", weeks: "odd", subjectId: "art" },
    { ...place, kind: "remove", weeks: "even" },
  ]);
  expect(slotEditsFor({ ...place, after: { odd: "", even: "" } })).toEqual([
    { ...place, kind: "remove", weeks: "every" },
  ]);
});

test("lessons clash only in the same week, and a third classroom isn't blamed", () => {
  const classroom = (id: string): Classroom => ({
    ...createBaseEntity(),
    id,
    name: id,
    grade: 5,
    academicYear: "",
    isActive: false,
    rotationAnchor: THIS_WEEK,
  });
  const target = classroom("class");
  const plan = planAcceptSchedule({
    school: { cells: cells("1 art", "2 art odd", "3 art odd"), rotationAnchor: THIS_WEEK },
    mode: "add",
    target,
    targetId: "class",
    rows: [],
    now: NOW,
  });
  const conflicts = conflictsAfter({
    classrooms: [classroom("first"), classroom("second")],
    target,
    rows: [
      ...rows("first", "1 math odd", "1 art even", "2 math even", "3 math odd", "4 math"),
      ...rows("second", "3 math even", "4 math"),
    ],
    plan,
    subjects: [],
    now: NOW,
  });
  expect(conflicts).toEqual([
    { dayOfWeek: 1, lessonOrder: 1, otherClasses: ["first"] },
    { dayOfWeek: 1, lessonOrder: 3, otherClasses: ["first"] },
  ]);
});
