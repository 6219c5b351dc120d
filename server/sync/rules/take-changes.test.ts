import fc from "fast-check";
import { expect, test } from "vitest";
import { anyChange, at, MINUTE, NOON, note, sheet } from "../../testing/sync-changes";
import { type Account, rowKey } from "./account";
import { contentText } from "./same-content";
import { isSheet, pulledChangeOf } from "./stored-rows";
import { takeChanges } from "./take-changes";

const clocks = { now: NOON + 60 * MINUTE, clockSkewMs: 0 };

const newAccount = (): Account => ({ seq: 0, rows: new Map() });
const take = (account: Account, ...changes: unknown[]) => takeChanges(account, changes, clocks);

const first = note("first", 0, 5);
test.each([
  ["a row that nobody had", [], first, "applied", 1],
  ["a deletion of a row that nobody had", [], note(null, 0, 5), "applied", 1],
  ["the same content", [first], note("first", 0, 1), "applied", 1],
  ["an edit of the state that was seen, though a clock was put back", [first], note("b", 1, 1), "applied", 2],
  ["a later edit of an unseen state", [first], note("b", 0, 6), "applied", 2],
  ["an earlier edit of an unseen state", [first], note("b", 0, 4), "lost", 1],
  ["an equally late edit of an unseen state", [first], note("b", 0, 5), "lost", 1],
  ["a sequence that the account hasn't given yet", [first], note("b", 7, 4), "lost", 1],
  ["an earlier edit of a row that another device deleted", [note(null, 0, 5)], note("b", 0, 4), "lost", 1],
  ["a row that comes back", [note(null, 0, 5)], note("b", 1, 6), "applied", 2],
  [
    "a deletion of what another device has deleted",
    [first, note(null, 1, 6)],
    note(null, 1, 7),
    "applied",
    2,
  ],
  ["a deletion of what had come back only on its device", [note(null, 0, 5)], note(null, 1, 7), "applied", 2],
])("judges %s", (_, before, change, status, seq) => {
  const account = newAccount();
  take(account, ...before);
  expect(take(account, change)).toEqual([expect.objectContaining({ id: "dn", status, seq })]);
});

test("a loser learns what stands, and when it was made", () => {
  const account = newAccount();
  take(account, first);
  const [verdict] = take(account, note("b", 0, 4));
  expect(verdict).toEqual({
    id: "dn",
    status: "lost",
    seq: 1,
    winner: { deleted: false, payload: { content: "first", date: "2026-10-05" }, t: NOON + 5 * MINUTE },
  });
});

const joined = (linkId: string, linkedAt?: string) => ({ schoolLink: { linkId, linkedAt } });
test.each([
  ["a later edit of one that didn't know of it", joined("a"), 1, {}, 5, "a"],
  ["an earlier edit of one that didn't know of it", joined("a"), 3, {}, 2, "a"],
  ["a later edit that came before", {}, 5, joined("a"), 2, "a"],
  ["an earlier edit that came before", {}, 1, joined("a"), 5, "a"],
  ["a later edit with the link from before", joined("b", at(1)), 1, joined("a", at(0)), 5, "b"],
  [
    "a later edit with the link from before that came first",
    joined("a", at(0)),
    5,
    joined("b", at(1)),
    2,
    "b",
  ],
])("a classroom stays with its school against %s", (_, ours, minute, theirs, laterMinute, linkId) => {
  const account = newAccount();
  const classroom = (payload: object, baseSeq: number, edited: number) => ({
    ...note("", baseSeq, edited),
    entity: "classrooms",
    payload,
  });
  take(account, classroom({ name: "first" }, 0, 0), classroom({ name: "ours", ...ours }, 1, minute));
  const [verdict] = take(account, classroom({ name: "theirs", ...theirs }, 1, laterMinute));
  const name = laterMinute > minute ? "theirs" : "ours";
  const stored = account.rows.get(rowKey("classrooms", "dn"));
  expect(stored).toMatchObject({ seq: account.seq, payload: { name, schoolLink: { linkId } } });
  if (verdict?.status === "lost") expect(verdict).toMatchObject({ seq: account.seq });
  take(account, classroom({ name: "left" }, account.seq, 0));
  expect(account.rows.get(rowKey("classrooms", "dn"))).toMatchObject({ payload: { name: "left" } });
});

const deletion = note(null, 1, 5);
const renaming = note("renamed", 1, 6);
test.each([
  ["goes where the deletion comes first", [deletion, renaming], true],
  ["goes where the name comes first", [renaming, deletion], true],
  ["stays where the other one may have brought it back", [deletion, { ...renaming, baseSeq: 0 }], false],
])("a classroom that one device deletes, and another one renames later, %s", (_, changes, isDeleted) => {
  const account = newAccount();
  take(account, ...[first, ...changes].map((change) => ({ ...change, entity: "classrooms" })));
  expect(account.rows.get(rowKey("classrooms", "dn"))).toMatchObject({ deleted: isDeleted });
});

test("a clock that runs ahead wins against nothing that comes later", () => {
  const account = newAccount();
  // Both devices are a day ahead, but only one of them tells so when it sends.
  takeChanges(account, [note("told", 0, 24 * 60)], { now: NOON, clockSkewMs: -24 * 60 * MINUTE });
  takeChanges(account, [{ ...note("untold", 0, 24 * 60), id: "other" }], { now: NOON, clockSkewMs: 0 });
  for (const id of ["dn", "other"])
    expect(take(account, { ...note("later", 0, 1), id })[0]).toMatchObject({ status: "applied" });
});

test("another device's edit that comes from one with a slow clock doesn't win against a later one", () => {
  const account = newAccount();
  takeChanges(account, [first], { now: NOON + 7 * MINUTE, clockSkewMs: 10 * MINUTE });
  expect(take(account, note("later", 0, 6))[0]).toMatchObject({ status: "applied" });
});

test.each([
  ["unknown_entity", { ...first, entity: "secrets" }],
  ["invalid_id", { ...first, id: "a b" }],
  ["invalid_payload", { ...first, payload: ["a"] }],
  ["invalid_payload", { ...first, op: "patch" }],
  ["record_too_large", { ...first, payload: { content: "م".repeat(65_536) } }],
  ["invalid_id", sheet({ "a b": { status: "late" } })],
  ["invalid_payload", { ...sheet({ s1: { status: "late" } }), payload: { classroomId: "c1" } }],
  ["record_too_large", sheet({ s1: { description: "م".repeat(65_536) } })],
  ["unknown_entity", "text"],
])("refuses with %s what can never be stored, and takes the rest", (code, change) => {
  const account = newAccount();
  const [refused, taken] = take(account, change, note("next", 0, 5));
  expect(refused).toMatchObject({ status: "rejected", code });
  expect(taken).toMatchObject({ status: "applied", seq: 1 });
});

test("on a sheet each student wins or loses alone, and what one patch stores has one number", () => {
  const account = newAccount();
  const present = { status: "present", editedAt: at(5) };
  expect(take(account, sheet({ s1: present, s2: present }))).toEqual([
    { entity: "attendanceDay", status: "applied", seq: 1 },
  ]);
  const patch = sheet({
    s1: { status: "absent", editedAt: at(4) },
    s2: { del: 1, editedAt: at(6) },
    s3: { status: "late", editedAt: at(1) },
  });
  const winner = { ...present, s: 1, t: NOON + 5 * MINUTE };
  expect(take(account, patch)).toEqual([
    { entity: "attendanceDay", status: "partial", seq: 2, winners: { s1: winner } },
  ]);
  expect([...account.rows.values()]).toEqual([
    {
      entity: "attendanceDay",
      id: "ad_c1_2026-10-05",
      seq: 2,
      header: patch.payload,
      entries: {
        s1: winner,
        s2: { del: 1, editedAt: at(6), s: 2, t: NOON + 6 * MINUTE },
        s3: { status: "late", editedAt: at(1), s: 2, t: NOON + 1 * MINUTE },
      },
    },
  ]);
  // Nothing new: the sheet keeps its number.
  expect(take(account, sheet({ s1: { status: "absent", editedAt: at(3) } }))).toMatchObject([
    { status: "partial", seq: 2 },
  ]);
  expect(account.seq).toBe(2);
  // It had come back on the device that deletes it once more.
  expect(take(account, sheet({ s2: { del: 1, editedAt: at(7) } }, 2))).toMatchObject([{ seq: 3 }]);
});

const untouched = (minute: number) => ({
  status: "present",
  editedAt: at(minute),
  _untouched: true as const,
});
const marked = (status: string, minute: number) => ({ status, editedAt: at(minute) });
test.each([
  ["gives way to an earlier mark", untouched(5), marked("absent", 1), 0, "absent"],
  ["doesn't take the place of one", marked("absent", 1), untouched(5), 0, "absent"],
  [
    "is a mark like any other once a device has made it one",
    marked("present", 5),
    marked("absent", 1),
    0,
    "present",
  ],
  ["replaces a mark that its device had seen", marked("absent", 1), untouched(5), 1, "present"],
  [
    "stays when it is deleted earlier elsewhere",
    untouched(5),
    { del: 1 as const, editedAt: at(1) },
    0,
    "present",
  ],
  [
    "goes when it is deleted later elsewhere",
    untouched(1),
    { del: 1 as const, editedAt: at(5) },
    0,
    undefined,
  ],
])("a student who was only left present: %s", (_, first, second, baseSeq, status) => {
  const account = newAccount();
  const [, verdict] = take(account, sheet({ s1: first }), sheet({ s1: second }, baseSeq));
  const [day] = [...account.rows.values()].map(pulledChangeOf);
  const told = {
    ...(verdict && "winners" in verdict && verdict.winners),
    ...(day && "entries" in day && day.entries),
  };
  expect(told.s1?.status).toBe(status);
  expect(JSON.stringify([verdict, day])).not.toContain("_untouched");
});

test("of two devices that left a student present, one marks her later, and an older absence no longer counts", () => {
  const account = newAccount();
  const told = () => [...account.rows.values()].map(pulledChangeOf);
  take(account, sheet({ s1: untouched(5) }), sheet({ s1: untouched(6) }));
  expect(told()).toMatchObject([{ untouched: ["s1"] }]);
  take(account, sheet({ s1: marked("present", 4) }), sheet({ s1: marked("absent", 3) }));
  expect(told()[0]).not.toHaveProperty("untouched");
  expect([...account.rows.values()]).toMatchObject([{ entries: { s1: { status: "present" } } }]);
});

/** The sender marks its row as sent, with the verdict's number. It must be the server's state, or one that a pull corrects. */
test("whatever happened before, a sender never takes for stored what isn't", () => {
  fc.assert(
    fc.property(fc.array(anyChange, { minLength: 1, maxLength: 12 }), (changes) => {
      const account = newAccount();
      for (const change of changes) {
        const before = account.seq;
        const [verdict] = take(account, change);
        const stored = account.rows.get(rowKey(change.entity, change.id));
        if (!verdict || !stored) throw new Error("Nothing was stored.");
        expect(stored.seq).toBeGreaterThanOrEqual(verdict.seq ?? Number.POSITIVE_INFINITY);
        if (account.seq > before) expect(stored.seq).toBe(account.seq);

        if (isSheet(stored) && "entries" in change) {
          const winners = "winners" in verdict ? new Map(Object.entries(verdict.winners ?? {})) : new Map();
          const entries = new Map(Object.entries(stored.entries));
          for (const [student, sent] of Object.entries(change.entries))
            if (winners.has(student)) expect(entries.get(student)).toEqual(winners.get(student));
            else expect(entries.get(student)).toMatchObject({ ...sent, editedAt: expect.anything() });
        } else if (!isSheet(stored) && verdict.status === "lost") {
          expect(verdict).toMatchObject({ seq: stored.seq, winner: { payload: stored.payload } });
        } else if (!isSheet(stored) && stored.seq === verdict.seq) {
          const sent = "payload" in change ? change.payload : null;
          expect(contentText(stored.payload)).toBe(contentText(sent));
        }
      }
    }),
    { numRuns: 2000, seed: 22 },
  );
});
