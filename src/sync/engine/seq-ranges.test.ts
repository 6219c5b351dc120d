import { expect, test } from "vitest";
import type { SeqRange } from "@/store/core/sync-settings";
import { addSeqRanges, echoCursor } from "./seq-ranges";

test.each<[ranges: SeqRange[], seqs: number[], joined: SeqRange[]]>([
  [[[1, 3]], [4, 6, 5], [[1, 6]]],
  [
    [[1, 3]],
    [5],
    [
      [1, 3],
      [5, 5],
    ],
  ],
  [[], [2, 2], [[2, 2]]],
  [[[1, 9]], [4], [[1, 9]]],
])("%j with %j gives %j", (ranges, seqs, joined) => {
  expect(addSeqRanges(ranges, seqs)).toEqual(joined);
});

const WHOLE = { epoch: 2, ranges: [[1, 5]] as SeqRange[], tainted: false };

test.each([
  ["all that the server holds came from here", WHOLE, 5, 5],
  ["it holds more", WHOLE, 6, null],
  ["its first came from elsewhere", { ...WHOLE, ranges: [[2, 5]] as SeqRange[] }, 5, null],
  [
    "one in between came from elsewhere",
    {
      ...WHOLE,
      ranges: [
        [1, 2],
        [4, 5],
      ] as SeqRange[],
    },
    5,
    null,
  ],
  ["it kept something else than was sent", { ...WHOLE, tainted: true }, 5, null],
  ["the local state was reset since", { ...WHOLE, epoch: 1 }, 5, null],
  ["it holds nothing", { ...WHOLE, ranges: [] }, 0, null],
  ["nothing was tracked", undefined, 5, null],
])("the pull's first cursor when %s", (_, track, lastSeq, cursor) => {
  expect(echoCursor(track, 2, lastSeq)).toBe(cursor);
});
