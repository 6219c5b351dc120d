import { expect, test } from "vitest";
import type { Account } from "./account";
import { takeChanges } from "./take-changes";

const NOON = Date.parse("2026-10-05T12:00:00Z");
const at = (minute: number) => new Date(NOON + minute * 60_000).toISOString();

interface Edit {
  topic?: string;
  order?: number;
  baseSeq?: number;
  minute: number;
}

function change({ topic, order, baseSeq = 0, minute }: Edit) {
  const place = order === undefined ? {} : { teacherPlanOrder: order, planOrder: order };
  const payload = topic
    ? { topic, teacherPlanOrder: null, planOrder: 3, ...place, updatedAt: at(minute) }
    : { orderOnly: 1, ...place };
  return { entity: "lessonContent", id: "lc", op: "upsert", baseSeq, editedAt: at(minute), payload };
}

/** Takes the edits one by one; gives the last verdict and what stands in the end. */
function after(...edits: Edit[]) {
  const account: Account = { seq: 0, rows: new Map() };
  const verdicts = takeChanges(account, edits.map(change), { now: NOON + 3_600_000, clockSkewMs: 0 });
  const [row] = account.rows.values();
  if (!row || !("payload" in row) || !row.payload) throw new Error("The lesson is gone.");
  const { topic, teacherPlanOrder } = row.payload;
  return { verdict: verdicts.at(-1), row, topic, order: teacherPlanOrder ?? undefined };
}

const start = { topic: "first", order: 1, minute: 0 };
const edited = { topic: "edited", order: 1, baseSeq: 1, minute: 5 };

test.each<[string, Edit[], { topic?: string; order?: number }]>([
  [
    "a move with the old text, after another device's edit",
    [start, edited, { ...start, order: 7, baseSeq: 1, minute: 9 }],
    { topic: "edited", order: 7 },
  ],
  [
    "an edit with the old place, after another device's move",
    [start, { ...start, order: 7, baseSeq: 1, minute: 9 }, edited],
    { topic: "edited", order: 7 },
  ],
  [
    "an earlier edit and an earlier move that didn't know of it",
    [start, edited, { topic: "older", order: 8, baseSeq: 1, minute: 4 }],
    { topic: "edited", order: 8 },
  ],
  [
    "the move of a device that never had the text",
    [
      { topic: "mine", minute: 1 },
      { order: 4, minute: 5 },
    ],
    { topic: "mine", order: 4 },
  ],
  [
    "the official text again, by whoever had hers",
    [start, { order: 1, baseSeq: 1, minute: 5 }],
    { order: 1 },
  ],
  [
    "a later edit than that",
    [start, { order: 1, baseSeq: 1, minute: 5 }, { ...edited, minute: 6 }],
    { topic: "edited", order: 1 },
  ],
  [
    "a text without an order",
    [start, { topic: "edited", baseSeq: 1, minute: 5 }],
    { topic: "edited", order: 1 },
  ],
])("keeps the newest text and the newest place: %s", (_, edits, expected) => {
  const { topic, order } = after(...edits);
  expect({ topic, order }).toEqual(expected);
});

test("whoever sent an old text pulls the new one, and doesn't bring the old one back before that", () => {
  const move = { ...start, order: 7, baseSeq: 1, minute: 9 };
  const { verdict, row } = after(start, edited, move);
  expect(verdict).toMatchObject({ status: "applied", seq: 3 });
  expect(row.seq).toBe(4);
  const again = after(start, edited, move, { ...move, order: 8, baseSeq: 3, minute: 10 });
  expect(again).toMatchObject({ topic: "edited", order: 8 });
});

test("a change that loses everything stores nothing", () => {
  const { verdict, row } = after(start, edited, { topic: "older", order: 1, baseSeq: 1, minute: 4 });
  expect(verdict).toMatchObject({ status: "lost", seq: 2, winner: { payload: row.payload } });
});

test("a move by a device that slept through many edits takes no text away", () => {
  const edits = Array.from({ length: 30 }, (_, index) => ({
    topic: `version ${index}`,
    order: 1,
    baseSeq: index,
    minute: index,
  }));
  expect(after(...edits, { order: 5, baseSeq: 2, minute: 50 })).toMatchObject({
    topic: "version 29",
    order: 5,
  });
});
