import fc from "fast-check";
import type { SheetEntry } from "@/store/core/wire";

/** What devices may send, for tests of the rules and of what the database makes of them. */

export const NOON = Date.parse("2026-10-05T12:00:00Z");
export const MINUTE = 60_000;
export const at = (minute: number) => new Date(NOON + minute * MINUTE).toISOString();

export const note = (content: string | null, baseSeq: number, minute: number) => ({
  entity: "dailyNotes",
  id: "dn",
  baseSeq,
  editedAt: at(minute),
  ...(content === null ? { op: "delete" } : { op: "upsert", payload: { content, date: "2026-10-05" } }),
});

export function sheet(entries: Record<string, SheetEntry>, baseSeq = 0) {
  const payload = { classroomId: "c1", date: "2026-10-05" };
  return { entity: "attendanceDay", id: "ad_c1_2026-10-05", op: "patch", baseSeq, payload, entries };
}

const moment = fc.record({ baseSeq: fc.nat(8), minute: fc.nat(9) });
const field = fc.option(fc.constantFrom("a", "b"), { nil: undefined });
const place = fc.option(fc.nat(2), { nil: null });
/** Few rows and few times, so that they often meet. */
export const anyChange = fc.oneof(
  fc
    .tuple(fc.constantFrom("a", "b", null), moment)
    .map(([text, { baseSeq, minute }]) => note(text, baseSeq, minute)),
  fc.tuple(field, place, moment).map(([name, joined, { baseSeq, minute }]) => ({
    entity: "classrooms",
    id: "c1",
    op: "upsert",
    baseSeq,
    editedAt: at(minute),
    payload: { name, ...(joined !== null && { schoolLink: { linkedAt: at(joined) } }) },
  })),
  fc.tuple(field, place, moment).map(([text, order, { baseSeq, minute }]) => ({
    entity: "lessonContent",
    id: "lc",
    op: "upsert",
    baseSeq,
    editedAt: at(minute),
    payload: {
      ...(text ? { topic: text, updatedAt: at(minute), planOrder: 7 } : { orderOnly: 1 }),
      ...(order === null
        ? text && { teacherPlanOrder: null }
        : { teacherPlanOrder: order, planOrder: order }),
    },
  })),
  fc
    .tuple(fc.dictionary(fc.constantFrom("s1", "s2", "__proto__"), field, { minKeys: 1 }), moment)
    .map(([students, { baseSeq, minute }]) => {
      const entries = Object.entries(students).map(([id, status]) => [
        id,
        { ...(status ? { status } : { del: 1 }), editedAt: at(minute) },
      ]);
      return sheet(Object.fromEntries(entries), baseSeq);
    }),
);
