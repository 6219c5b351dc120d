import { expect, test } from "vitest";
import type { RecordTable, SheetTable } from "@/store/rules/sync-entities";
import type { SyncedRow } from "../synced-row";
import { chunkChanges, jsonBytes } from "./chunk-changes";
import { planChanges } from "./plan-changes";
import type { PlanInput } from "./plan-input";
import { DEFAULT_PUSH_LIMITS } from "./push-context";

const EDITED = "2026-11-09T08:00:00.000Z";
const NOW = "2026-11-09T09:00:00.000Z";
const RESTORED = "2026-11-09T08:30:00.000Z";

const row = (fields: object): SyncedRow => ({
  id: "r1",
  createdAt: EDITED,
  updatedAt: EDITED,
  deletedAt: null,
  version: 3,
  _dirty: 1,
  ...fields,
});

const planOf = (input: Partial<PlanInput>) =>
  planChanges({
    records: {},
    sheets: {},
    examClassroom: new Map([["e1", "c1"]]),
    nowIso: NOW,
    limits: DEFAULT_PUSH_LIMITS,
    hasForgottenSeqs: false,
    ...input,
  });
const planRow = (table: RecordTable, fields: object, input: Partial<PlanInput> = {}) =>
  planOf({ records: { [table]: [row(fields)] }, ...input });
const planSheet = (table: SheetTable, dirty: SyncedRow[], siblings: SyncedRow[] = dirty) =>
  planOf({ sheets: { [table]: { dirty, siblings } } });

test("a record travels with all that has a value, and without what belongs to this device", () => {
  const fields = {
    name: "پنجم الف",
    isActive: true,
    branch: null,
    yearStart: undefined,
    _seq: 12,
    _syncErr: "x",
  };
  expect(planRow("classrooms", fields).changes).toStrictEqual([
    {
      change: {
        entity: "classrooms",
        id: "r1",
        op: "upsert",
        baseSeq: 12,
        editedAt: EDITED,
        payload: { createdAt: EDITED, updatedAt: EDITED, name: "پنجم الف", branch: null },
      },
      ref: { kind: "record", table: "classrooms", row: { id: "r1", version: 3 } },
      bytes: expect.any(Number),
    },
  ]);
});

test.each([
  [
    "an official topic in the teacher's order",
    { source: "package", teacherPlanOrder: 7 },
    { orderOnly: 1, teacherPlanOrder: 7, planOrder: 7 },
  ],
  ["an official topic in its own", { source: "package" }, { orderOnly: 1 }],
  [
    "a topic of hers",
    { source: "local" },
    {
      source: "local",
      topic: "کسرها",
      planOrder: 2,
      teacherPlanOrder: null,
      createdAt: EDITED,
      updatedAt: EDITED,
    },
  ],
  [
    "a topic that she has edited and moved",
    { editsByTeacher: true, teacherPlanOrder: 5 },
    {
      editsByTeacher: true,
      topic: "کسرها",
      planOrder: 5,
      teacherPlanOrder: 5,
      createdAt: EDITED,
      updatedAt: EDITED,
    },
  ],
])("lesson plans: %s", (_, fields, payload) => {
  const [planned] = planRow("lessonContent", { topic: "کسرها", planOrder: 2, ...fields }).changes;
  expect(planned?.change).toMatchObject({ payload });
  expect(Object.keys(planned?.change.op === "upsert" ? planned.change.payload : {})).toHaveLength(
    Object.keys(payload).length,
  );
});

test.each([
  ["a student whom the server never saw", "students", {}, {}, "skipped"],
  ["a student whom it knows", "students", { _seq: 12 }, {}, 12],
  ["a student, once the sequences were lost", "students", {}, { hasForgottenSeqs: true }, 0],
  ["a classroom, which can be brought back elsewhere", "classrooms", {}, {}, 0],
  ["a lesson hour, which another device may have made too", "weeklySchedules", {}, {}, 0],
] as const)("the deletion of %s", (_, table, fields, input, sent) => {
  const { changes, skips } = planRow(table, { deletedAt: EDITED, ...fields }, input);
  if (sent === "skipped") {
    expect(changes).toEqual([]);
    expect(skips).toEqual([{ table, rows: [{ id: "r1", version: 3 }], reason: "never_seen_delete" }]);
  } else {
    expect(skips).toEqual([]);
    expect(changes.map(({ change }) => change)).toEqual([
      { entity: table, id: "r1", op: "delete", baseSeq: sent, editedAt: EDITED },
    ]);
  }
});

test.each([
  ["a day is no time", { updatedAt: "2026-11-09" }, undefined, NOW],
  ["neither is a day that doesn't exist", { updatedAt: "2026-13-09T08:00:00Z" }, undefined, NOW],
  ["a deletion without a time", { deletedAt: "yes", _seq: 1 }, undefined, EDITED],
  ["before a backup was restored", {}, "2026-11-09T08:30:00.000Z", "2026-11-09T08:30:00.000Z"],
  ["after a backup was restored", {}, "2026-11-09T07:30:00.000Z", EDITED],
])("the time of an edit: %s", (_, fields, restoredAt, editedAt) => {
  const { changes } = planRow("students", fields, restoredAt ? { restoredAt } : {});
  expect(changes[0]?.change).toMatchObject({ editedAt });
});

test("what can never be sent is refused", () => {
  expect(planRow("students", { id: "a b" }).rejects).toMatchObject([{ code: "invalid_id" }]);

  const letters = (count: number) => ({ content: "ن".repeat(count) });
  const [small] = planRow("studentNotes", letters(1)).changes;
  const room =
    DEFAULT_PUSH_LIMITS.maxRecordBytes - jsonBytes(small?.change.op === "upsert" && small.change.payload);
  // A Persian letter has two bytes.
  expect(planRow("studentNotes", letters(1 + Math.floor(room / 2))).rejects).toEqual([]);
  expect(planRow("studentNotes", letters(2 + Math.floor(room / 2))).rejects).toMatchObject([
    { rows: [{ id: "r1", version: 3 }], code: "record_too_large" },
  ]);
});

const mark = (studentId: string, fields: object = {}) =>
  row({
    id: `a-${studentId}`,
    classroomId: "c1",
    date: "2026-11-09",
    studentId,
    status: "absent",
    ...fields,
  });

test("a day's marks travel together, by what the server has seen of them", () => {
  const clean = { _dirty: undefined, _seq: 14 };
  const first = mark("s1", { description: "بیمار", t: 5 });
  const siblings = [
    mark("s3", { _seq: 12 }),
    mark("s2", { _seq: 12, deletedAt: EDITED }),
    first,
    mark("s4", clean),
  ];
  const { changes } = planSheet("attendance", siblings.slice(0, 3), siblings);
  const day = {
    entity: "attendanceDay",
    id: "ad_c1_2026-11-09",
    op: "patch",
    payload: { classroomId: "c1", date: "2026-11-09" },
  };
  expect(changes.map(({ change }) => change)).toStrictEqual([
    { ...day, baseSeq: 0, entries: { s1: { status: "absent", description: "بیمار", editedAt: EDITED } } },
    {
      ...day,
      baseSeq: 12,
      entries: { s2: { del: 1, editedAt: EDITED }, s3: { status: "absent", editedAt: EDITED } },
    },
  ]);
  expect(changes[0]?.ref).toEqual({
    kind: "sheet",
    table: "attendance",
    students: { s1: { rep: "a-s1", rows: [{ id: "a-s1", version: 3 }] } },
  });
});

test("only who has never been marked goes up as left present, and nobody whom a restore has brought back", () => {
  const present = { status: "present", version: 1 };
  const rows = [
    mark("new", { ...present, updatedAt: NOW }),
    mark("lost-by-the-server", { ...present, updatedAt: NOW, _dirty: undefined }),
    mark("restored", { ...present, _dirty: undefined }),
    mark("marked", { ...present, updatedAt: NOW, version: 2 }),
  ];
  const { changes } = planOf({
    sheets: { attendance: { dirty: rows, siblings: rows } },
    restoredAt: RESTORED,
  });
  const entries = changes.flatMap(({ change }) =>
    "entries" in change ? Object.entries(change.entries) : [],
  );
  const untouched = entries.filter(([, entry]) => entry._untouched).map(([studentId]) => studentId);
  expect(untouched).toEqual(["lost-by-the-server", "new"]);
});

test("of a student's rows the live one speaks for all", () => {
  const old = mark("s1", { id: "old", deletedAt: NOW, updatedAt: NOW, _dirty: undefined, _seq: 5 });
  const [planned] = planSheet("attendance", [mark("s1")], [old, mark("s1")]).changes;
  expect(planned?.change).toMatchObject({ baseSeq: 5, entries: { s1: { status: "absent" } } });
  expect(planned?.ref).toMatchObject({
    students: { s1: { rep: "a-s1", rows: [{ id: "old" }, { id: "a-s1" }] } },
  });
});

const result = (studentId: string, fields: object = {}) =>
  row({ id: `x-${studentId}`, examId: "e1", studentId, level: "good", ...fields });
const studentIds = (count: number) =>
  Array.from({ length: count }, (_, index) => `s${String(index).padStart(3, "0")}`);
const sizesOf = (changes: readonly { change: object }[]) =>
  changes.map(({ change }) => ("entries" in change ? Object.keys(change.entries as object).length : 0));

test("a large exam is cut into patches of 200 students, or of as many as fit", () => {
  expect(
    sizesOf(
      planSheet(
        "examResults",
        studentIds(450).map((id) => result(id)),
      ).changes,
    ),
  ).toEqual([200, 200, 50]);

  const long = studentIds(45).map((id) => result(id, { note: "ن".repeat(2000) }));
  const tooLong = result("s999", { note: "ن".repeat(70_000) });
  const { changes, rejects } = planSheet("examResults", [...long, tooLong]);
  expect(sizesOf(changes).reduce((sum, size) => sum + size, 0)).toBe(45);
  expect(rejects).toEqual([
    { table: "examResults", rows: [{ id: "x-s999", version: 3 }], code: "record_too_large" },
  ]);
});

test("rows of no sheet are refused together", () => {
  const strays = [result("s1", { examId: "gone" }), result("s2", { examId: "gone" }), result("s 3")];
  const { changes, rejects } = planSheet("examResults", [...strays, result("s4")]);
  expect(sizesOf(changes)).toEqual([1]);
  expect(rejects).toHaveLength(1);
  expect(rejects[0]).toMatchObject({ code: "invalid_sheet_key" });
  expect(rejects[0]?.rows.map(({ id }) => id).sort()).toEqual(["x-s 3", "x-s1", "x-s2"]);
});

test("batches keep the order and stay under every limit", () => {
  const students = studentIds(201).map((id) => row({ id }));
  const notes = studentIds(6).map((id) => row({ id, content: "ن".repeat(1000) }));
  const { changes } = planOf({ records: { students, studentNotes: notes } });
  const sizes = (limits: object) =>
    chunkChanges(changes, { ...DEFAULT_PUSH_LIMITS, ...limits }).map((batch) => batch.length);
  expect(sizes({})).toEqual([200, 7]);
  expect(sizes({ maxChanges: 150 })).toEqual([150, 57]);
  expect(sizes({ maxChanges: 201, maxBytes: 100 }).every((size) => size === 1)).toBe(true);

  for (const batch of chunkChanges(changes, { ...DEFAULT_PUSH_LIMITS, maxBytes: 5000 })) {
    expect(jsonBytes(batch.map(({ change }) => change)) + 255).toBeLessThanOrEqual(5000);
  }
});
