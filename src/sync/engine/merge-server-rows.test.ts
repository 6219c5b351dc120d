import { expect, test } from "vitest";
import { fixClock } from "@/testing/clock";
import { isRevertReplay, mergeServerEntry, mergeServerRecord } from "./merge-server-rows";
import type { SyncedRow, TopicRow } from "./synced-row";

const EARLY = "2026-11-01T08:00:00.000Z";
const LATE = "2026-11-09T08:00:00.000Z";

const row = (fields: object): SyncedRow => ({
  id: "r1",
  createdAt: EARLY,
  updatedAt: EARLY,
  deletedAt: null,
  version: 3,
  ...fields,
});
const live = (payload: object) => ({ deleted: false, payload: { ...payload } });
const gone = { deleted: true, payload: null };

test("a record takes over all that the server holds, and keeps what belongs to this device", () => {
  const local = row({ name: "پنجم الف", branch: "math", isActive: true, _dirty: 1, _syncErr: "rejected" });
  const payload = { name: "پنجم ب", createdAt: EARLY, updatedAt: LATE, isActive: false, id: "x", _seq: 1 };
  expect(mergeServerRecord("classrooms", "r1", local, live(payload), 9, LATE)).toStrictEqual(
    row({ name: "پنجم ب", updatedAt: LATE, isActive: true, version: 4, _seq: 9 }),
  );
  expect(mergeServerRecord("classrooms", "r1", undefined, live(payload), 9, LATE)).toMatchObject({
    id: "r1",
    isActive: false,
    version: 1,
  });
});

test.each([
  ["a row that isn't here", undefined, gone, null],
  [
    "a live row, at the page's time",
    row({ _dirty: 1 }),
    gone,
    row({ deletedAt: LATE, updatedAt: LATE, version: 4, _seq: 9 }),
  ],
  [
    "a live row, at the time when it was deleted",
    row({}),
    { ...gone, t: Date.parse("2026-11-05T08:00:00Z") },
    row({
      deletedAt: "2026-11-05T08:00:00.000Z",
      updatedAt: "2026-11-05T08:00:00.000Z",
      version: 4,
      _seq: 9,
    }),
  ],
  [
    "a row that was deleted here as well",
    row({ deletedAt: EARLY, _dirty: 1 }),
    gone,
    row({ deletedAt: EARLY, _seq: 9 }),
  ],
])("a deletion elsewhere: %s", (_, local, winner, expected) => {
  expect(mergeServerRecord("students", "r1", local, winner, 9, LATE)).toStrictEqual(expected);
});

const topic = (fields: object) => row({ topic: "کسرها", planOrder: 2, source: "package", ...fields });
const edited = topic({
  topic: "کسرهای من",
  editsByTeacher: true,
  originalSnapshot: { topic: "کسرها", section: 2 },
});

test.each([
  [
    "an order moves the topic",
    topic({}),
    { orderOnly: 1, teacherPlanOrder: 7, planOrder: 7 },
    topic({ teacherPlanOrder: 7 }),
  ],
  ["no order leaves it", topic({ teacherPlanOrder: 4 }), { orderOnly: 1 }, topic({ teacherPlanOrder: 4 })],
  [
    "a text without an order of the teacher's",
    topic({ teacherPlanOrder: 4 }),
    {
      topic: "کسرها",
      planOrder: 2,
      source: "package",
      createdAt: EARLY,
      updatedAt: EARLY,
      teacherPlanOrder: null,
    },
    topic({}),
  ],
  [
    "a text with one",
    topic({}),
    { topic: "کسر", planOrder: 5, createdAt: EARLY, updatedAt: LATE, teacherPlanOrder: 5 },
    row({ topic: "کسر", planOrder: 5, teacherPlanOrder: 5, updatedAt: LATE }),
  ],
])("lesson plans: %s", (_, local, payload, expected) => {
  expect(mergeServerRecord("lessonContent", "r1", local, live(payload), 9, LATE)).toStrictEqual({
    ...expected,
    version: 4,
    _seq: 9,
  });
});

test("an order without a text undoes the teacher's edits, as another device has done", () => {
  const payload = { orderOnly: 1, teacherPlanOrder: 7 };
  expect(isRevertReplay(edited as TopicRow, payload)).toBe(true);
  const reverted = mergeServerRecord("lessonContent", "r1", edited, live(payload), 9, LATE);
  expect(reverted).toMatchObject({ topic: "کسرها", section: 2, editsByTeacher: false, teacherPlanOrder: 7 });
  expect(reverted).not.toHaveProperty("originalSnapshot");
  expect(mergeServerRecord("lessonContent", "r1", undefined, live(payload), 9, LATE)).toBeNull();
});

const DAY = {
  table: "attendance",
  header: { classroomId: "c1", date: "2026-11-09" },
  studentId: "s1",
} as const;
const mark = (fields: object) => row({ classroomId: "c1", date: "2026-11-09", studentId: "s1", ...fields });
const T = Date.parse(LATE);

test("a student's entry makes her row, or replaces what it said", () => {
  const entry = { status: "late", editedAt: EARLY, s: 9, t: T, studentId: "other", _seq: 1, id: "x" };
  expect(mergeServerEntry(DAY, [], entry, () => "new")).toStrictEqual([
    mark({ id: "new", status: "late", createdAt: LATE, updatedAt: LATE, version: 1, _seq: 9 }),
  ]);
  const rows = [
    mark({ id: "r2", status: "present", deletedAt: EARLY, _syncErr: "rejected" }),
    mark({ status: "absent", excused: true, _dirty: 1 }),
  ];
  expect(mergeServerEntry(DAY, rows, entry)).toStrictEqual([
    mark({ id: "r2", status: "present", deletedAt: EARLY, _seq: 9 }),
    mark({ status: "late", updatedAt: LATE, version: 4, _seq: 9 }),
  ]);
});

test("an entry that was deleted deletes all her rows", () => {
  fixClock(LATE);
  const rows = [mark({ status: "absent" }), mark({ id: "r2", status: "late", deletedAt: EARLY })];
  expect(mergeServerEntry(DAY, rows, { del: 1, s: 9 })).toStrictEqual([
    mark({ status: "absent", deletedAt: LATE, updatedAt: LATE, version: 4, _seq: 9 }),
    mark({ id: "r2", status: "late", deletedAt: EARLY, _seq: 9 }),
  ]);
  expect(mergeServerEntry(DAY, [], { del: 1, s: 9 })).toEqual([]);
});
