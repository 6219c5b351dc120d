/*
 * Checks the planning of computed ids and of duplicate removal on plain arrays, with no database
 * opened. Hand-made rows first settle who wins an id, what becomes a tombstone, where a displaced
 * row goes and what the server hears. Random tables then test what must hold for whatever rows a
 * device has stored. The row builders and `marking` serve both halves, and a plan is judged by its
 * `rewrite`, its `put` and its counts.
 */
import fc from "fast-check";
import { expect, test } from "vitest";
import { type IdMarking, type PlannedRow, planDeterministicIds, planNaturalDedupe } from "./id-plans";
import { DETERMINISTIC_ID_TABLES, syncIdHash } from "./ids";

/**
 * Written exactly as `toISOString` prints them, because the planner parses the times and prints
 * the latest again before it stamps a tombstone.
 */
const EARLY = "2026-10-01T08:00:00.000Z";
const LATE = "2026-10-02T08:00:00.000Z";

/** As the sync engine marks rows that the server knows. */
const marking: IdMarking = {
  seqOf: ({ _seq }) => (typeof _seq === "number" ? _seq : undefined),
  isDirty: ({ _dirty }) => _dirty === 1,
  // The version counts from `source`, not from `row`: a tombstone of a version 1 row already has
  // 2, and adding to that would give 3 for one change.
  mark: (row, source, seq) => ({
    ...row,
    version: Number(source.version ?? 0) + 1,
    _dirty: 1,
    _seq: seq,
  }),
  forget: ({ _dirty, _seq, _syncErr, ...row }) => ({ ...row, id: row.id }),
};

const teacher = (id: string, updatedAt?: string, more: object = {}): PlannedRow => ({
  id,
  updatedAt,
  deletedAt: null,
  version: 1,
  ...more,
});

// Being at home under "teacher" only breaks ties, so the later k3 wins. The loser's tombstone
// takes the group's latest time, LATE, and not its own EARLY.
test("the later of two teachers takes the id, the earlier one is kept aside as a tombstone", () => {
  const plan = planDeterministicIds("teachers", [teacher("teacher", EARLY), teacher("k3", LATE)]);
  expect(plan.stats).toEqual({ rows: 2, moved: 1, merged: 1, displaced: 1, orphans: 0 });
  expect(plan.rewrite).toEqual([
    teacher("teacher", LATE),
    { ...teacher(`d.${syncIdHash("teacher")}`, LATE), deletedAt: LATE, version: 2 },
  ]);
});

const slot = { classroomId: "c1", dayOfWeek: 2, lessonOrder: 3 };
const slotRow = (id: string, more: object = {}): PlannedRow => teacher(id, EARLY, { ...slot, ...more });

test.each<[string, PlannedRow[], string]>([
  ["the one at home under the id", [slotRow("a"), slotRow("ws_c1_2_3_all"), slotRow("b")], "ws_c1_2_3_all"],
  ["the smaller id", [slotRow("b"), slotRow("B"), slotRow("a")], "B"],
  [
    "a live row before a later deleted one",
    [slotRow("a", { deletedAt: LATE, updatedAt: LATE }), slotRow("b")],
    "b",
  ],
  [
    "a dated row before one without a readable date",
    [slotRow("a", { updatedAt: "دیروز" }), slotRow("b")],
    "b",
  ],
])("among rows for one slot wins %s", (_, rows, winner) => {
  // Re-keying replaces only `id`, so `was` still tells which row won.
  const marked = rows.map((row) => ({ ...row, was: row.id }));
  const { rewrite, put } = planDeterministicIds("weeklySchedules", marked);
  const live = (rewrite ?? []).filter((row) => !(row as PlannedRow).deletedAt);
  // A winner already at home leaves `rewrite` null; then the proof is that `put`, which holds the
  // tombstones, doesn't touch it.
  if (rewrite) expect(live).toMatchObject([{ id: "ws_c1_2_3_all", was: winner }]);
  else expect(put.map((row) => row.was)).not.toContain(winner);
});

test("a table in which nothing moves only gets its new tombstones", () => {
  // A stored "all" is not a parity, only a missing or null one is, so this row gets no computed id
  // and stays untouched.
  const orphan = slotRow("o", { weekParity: "all" });
  const home = slotRow("ws_c1_2_3_all");
  const { rewrite, put, stats } = planDeterministicIds("weeklySchedules", [slotRow("b"), home, orphan]);
  expect(rewrite).toBeNull();
  expect(put).toMatchObject([{ id: "b", deletedAt: EARLY, version: 2 }]);
  expect(stats).toMatchObject({ merged: 1, orphans: 1, displaced: 0 });
});

// The text in `lessonOrder` gives the first row no key, yet it sits on the id that "a" computes
// to. It moves aside without becoming a tombstone, since it is nobody's duplicate.
test("an orphan leaves the id of another row; what is no record survives", () => {
  const orphan = slotRow("ws_c1_2_3_all", { lessonOrder: "سوم" });
  const strange = { id: 7 };
  const { rewrite } = planDeterministicIds("weeklySchedules", [orphan, strange, slotRow("a")]);
  expect(rewrite).toEqual([
    slotRow("ws_c1_2_3_all"),
    { ...orphan, id: `d.${syncIdHash("ws_c1_2_3_all")}` },
    strange,
  ]);
});

// The winner takes over number 5, which the server has for "teacher", while a tombstone under k3
// carries number 9. The old teacher row stays as a local copy without sync fields.
test("the server hears of a moved row under both ids", () => {
  const rows = [teacher("k3", LATE, { _seq: 9, version: 4 }), teacher("teacher", EARLY, { _seq: 5 })];
  const { rewrite } = planDeterministicIds("teachers", rows, { marking });
  expect(rewrite).toEqual([
    teacher("teacher", LATE, { version: 5, _dirty: 1, _seq: 5 }),
    teacher("k3", LATE, { version: 5, deletedAt: LATE, _dirty: 1, _seq: 9 }),
    teacher(`d.${syncIdHash("teacher")}`, LATE, { version: 2, deletedAt: LATE }),
  ]);
});

test("one live attendance row stays for each student and day", () => {
  const day = { studentId: "s1", date: "2026-10-01" };
  const rows = [
    teacher("a", EARLY, { ...day, _seq: 3 }),
    teacher("b", LATE, day),
    teacher("c", LATE, { ...day, deletedAt: LATE }),
    teacher("d", LATE, { studentId: "s1" }),
  ];
  const plan = planNaturalDedupe("attendance", rows);
  expect(plan.stats).toEqual({ rows: 4, moved: 0, merged: 1, displaced: 0, orphans: 1 });
  expect(plan.put).toMatchObject([{ id: "a", deletedAt: LATE, updatedAt: LATE, version: 2 }]);

  // The winner inherits number 3 from the loser, which is then forgotten, so one server row goes
  // on under b.
  const marked = planNaturalDedupe("attendance", rows, { marking });
  expect(marked.put).toEqual([
    teacher("a", LATE, { ...day, deletedAt: LATE, version: 2 }),
    teacher("b", LATE, { ...day, version: 2, _dirty: 1, _seq: 3 }),
  ]);
});

const field = <T>(...values: T[]) => fc.constantFrom(...values, undefined);
const anyRow = fc.record({
  updatedAt: fc.constantFrom(EARLY, LATE),
  deletedAt: field(null, null, LATE),
  version: field(1, 7),
  _seq: field(1, 2),
  classroomId: field("c1", "کلاس"),
  dayOfWeek: field(1, 2),
  lessonOrder: field(1),
  weekParity: field("odd", null, "all"),
  date: field("2026-10-01", "2026-10-02"),
  lessonContentId: field("t1", "t2"),
  studentId: field("s1"),
  type: field("monthly_summary", "descriptive_report"),
  monthKey: field("1405-07"),
  subjectId: field("x"),
});
/**
 * Several of these are ids that the random keys compute to, so rows often sit on another's place.
 * The two "d." ids occupy the first choice for a displaced row and force a second attempt.
 */
const ids = [
  ...["a", "b", "c", "d", "e", "teacher", "ws_c1_1_1_odd", "ws_c1_2_1_all", "dn_c1_2026-10-01"],
  ...[
    "sk_c1_t1",
    "ai_s1_monthly_summary_1405-07",
    `d.${syncIdHash("teacher")}`,
    `d.${syncIdHash("sk_c1_t1")}`,
  ],
];
const anyTable = fc
  .uniqueArray(fc.tuple(fc.constantFrom(...ids), anyRow), { selector: ([id]) => id })
  .map((rows) => rows.map(([id, row], origin): PlannedRow => ({ ...row, id, origin })));

test.each(DETERMINISTIC_ID_TABLES)("%s: no order of rows loses one or leaves two for one key", (table) => {
  fc.assert(
    fc.property(anyTable, fc.boolean(), (rows, isMarked) => {
      const options = isMarked ? { marking } : {};
      const apply = (before: PlannedRow[]): PlannedRow[] => {
        const { rewrite, put } = planDeterministicIds(table, before, options);
        if (rewrite) return rewrite as PlannedRow[];
        return before.map((row) => put.find(({ id }) => id === row.id) ?? row);
      };
      const after = apply(rows);
      expect(new Set(after.map((row) => row.id)).size).toBe(after.length);
      // A moved row and the tombstone under its old id share one `origin`, so distinct origins are
      // counted, not rows.
      expect(new Set(after.map((row) => row.origin)).size).toBe(rows.length);
      const byId = (a: PlannedRow, b: PlannedRow) => (a.id < b.id ? -1 : 1);
      // Sorted first, because a rewrite follows the order of its input; only the content must
      // agree.
      expect(apply([...rows].reverse()).sort(byId)).toEqual([...after].sort(byId));
      // Planning again must find nothing to do, or each run would raise versions anew.
      const again = planDeterministicIds(table, after, options);
      expect(again.stats).toMatchObject({ moved: 0, merged: 0, displaced: 0 });
      expect(again).toMatchObject({ rewrite: null, put: [] });
    }),
    { numRuns: 300 },
  );
});
