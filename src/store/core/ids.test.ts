/*
 * Fixes the ids that devices compute on their own, so that the same key gives the same id on each
 * of them. Literal results guard the hash and the id formats, random parts guard the limits of
 * `buildSyncId`, and the last test covers the random ids of new rows.
 */
import fc from "fast-check";
import { expect, test } from "vitest";
import { createId } from "@/store/rules/create-id";
import { SYNC_ID_PATTERN } from "@/store/rules/sync-entities";
import {
  aiResultId,
  buildSyncId,
  createBaseEntity,
  dailyNoteId,
  skippedTopicId,
  syncIdHash,
  weeklyScheduleId,
} from "./ids";

// The expected values are literals on purpose: computed ones would follow a changed hash without
// failing. Each has 14 characters, two halves padded to 7.
test("the hash and the pattern are what other devices have computed since the first release", () => {
  expect(["", "teacher", "کلاس پنجم/الف", "x".repeat(300)].map(syncIdHash)).toEqual([
    "0ztntfp1kl6d44",
    "00vhy1h1jfifma",
    "0w09jck1brln8z",
    "15wcelx0lqydgk",
  ]);
  expect(String(SYNC_ID_PATTERN)).toBe("/^[A-Za-z0-9_.:-]{1,64}$/");
});

const slot = { classroomId: "a-b_C9xyzKLM", dayOfWeek: 2, lessonOrder: 3 };
const summary = { studentId: "s1", type: "monthly_summary", monthKey: "1405-08", subjectId: "subj_g5_2" };

// A null result means the row has no usable key. Hashing replaces only what doesn't fit: 300 safe
// letters become "x." and 14 characters, which leaves an id of 43 with type and month still
// readable.
test.each([
  ["a slot of odd weeks", weeklyScheduleId({ ...slot, weekParity: "odd" }), "ws_a-b_C9xyzKLM_2_3_odd"],
  ["a slot of every week", weeklyScheduleId(slot), "ws_a-b_C9xyzKLM_2_3_all"],
  ["a slot whose parity is null", weeklyScheduleId({ ...slot, weekParity: null }), "ws_a-b_C9xyzKLM_2_3_all"],
  ["a parity that is no parity", weeklyScheduleId({ ...slot, weekParity: "all" }), null],
  ["a day given as text", weeklyScheduleId({ ...slot, dayOfWeek: "2" }), null],
  ["an empty classroom id", weeklyScheduleId({ ...slot, classroomId: "" }), null],
  [
    "a Persian classroom id",
    dailyNoteId({ classroomId: "کلاس پنجم/الف", date: "2026-11-09" }),
    "dn_x.0w09jck1brln8z_2026-11-09",
  ],
  ["a skipped topic", skippedTopicId({ classroomId: "c1", lessonContentId: "g5-s1-t3" }), "sk_c1_g5-s1-t3"],
  ["a month summary", aiResultId(summary), "ai_s1_monthly_summary_1405-08"],
  [
    "a report on a subject",
    aiResultId({ ...summary, type: "descriptive_report" }),
    "ai_s1_descriptive_report_subj_g5_2",
  ],
  ["a summary without a month", aiResultId({ ...summary, monthKey: undefined }), null],
  ["a text of an unknown type", aiResultId({ ...summary, type: "poem" }), null],
  [
    "a very long student id",
    aiResultId({ ...summary, studentId: "x".repeat(300) }),
    "ai_x.15wcelx0lqydgk_monthly_summary_1405-08",
  ],
])("the id of %s", (_, id, expected) => {
  expect(id).toBe(expected);
});

test("whatever the parts, the id may travel and is the same every time", () => {
  // Six hashed parts would need 2 + 6 × 17 = 104 characters, over the limit of 64, so long lists
  // also reach the fallback that hashes the whole id.
  fc.assert(
    fc.property(
      fc.array(fc.string({ unit: "grapheme", minLength: 1, maxLength: 90 }), { maxLength: 6 }),
      (parts) => {
        const id = buildSyncId("ws", parts);
        expect(id).toMatch(SYNC_ID_PATTERN);
        expect(buildSyncId("ws", parts)).toBe(id);
      },
    ),
  );
});

test("new rows have ids of their own, from every character of the alphabet", () => {
  const ids = Array.from({ length: 2000 }, createId);
  expect(new Set(ids).size).toBe(2000);
  expect(ids.every((id) => /^[\w-]{12}$/.test(id))).toBe(true);
  // 2000 ids of 12 characters give 24000 draws, enough for a character that is never produced to
  // show.
  expect(new Set(ids.join("")).size).toBe(64);
  expect(createBaseEntity()).toMatchObject({ version: 1, deletedAt: null });
});
