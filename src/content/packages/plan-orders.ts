import type { LessonContent } from "@/store/core/records";
import type { PendingTeacherOrders } from "@/store/core/sync-settings";
import type { RecordPayload } from "@/store/core/wire";

/** Only the orders of so many topics wait for their packages. */
const MAX_PENDING = 5000;

function isOrder(value: unknown): value is number {
  return Number.isFinite(value);
}

/** The teacher's order in a payload that holds nothing else. */
export function orderFromOrderOnly({ teacherPlanOrder, planOrder }: RecordPayload): number | null {
  if (isOrder(teacherPlanOrder)) return teacherPlanOrder;
  return isOrder(planOrder) ? planOrder : null;
}

/** The teacher's order in the payload of a topic of her own; null removes it. Older versions sent it as `planOrder` only. */
export function orderFromFullPayload({ teacherPlanOrder, planOrder }: RecordPayload): number | null {
  if (teacherPlanOrder === null) return null;
  if (isOrder(planOrder)) return planOrder;
  return isOrder(teacherPlanOrder) ? teacherPlanOrder : null;
}

/** A topic as a package writes it over an existing one: the teacher's order, and whether it still has to be sent, stay. */
export function keepTeacherOrder(fresh: LessonContent, existing?: LessonContent | null): LessonContent {
  const { teacherPlanOrder: _, ...topic } = fresh;
  if (!existing) return topic;
  return {
    ...topic,
    ...(isOrder(existing.teacherPlanOrder) && { teacherPlanOrder: existing.teacherPlanOrder }),
    ...(typeof existing._seq === "number" && { _seq: existing._seq }),
    ...(existing._dirty === 1 && { _dirty: 1, version: existing.version }),
  };
}

/** What a page of pulled changes tells of topics that are not on the device. */
export interface PendingOrderDelta {
  /** Orders to keep until the topic comes. */
  add: Map<string, { o: number; s: number }>;
  /** The sequence from which on no older order counts. */
  drop: Map<string, number>;
}

export function emptyPendingDelta(): PendingOrderDelta {
  return { add: new Map(), drop: new Map() };
}

export function notePendingOrder(
  { add, drop }: PendingOrderDelta,
  id: string,
  payload: RecordPayload | null | undefined,
  seq: number,
): void {
  const order = payload?.orderOnly ? orderFromOrderOnly(payload) : null;
  if (order === null) {
    drop.set(id, Math.max(seq, drop.get(id) ?? seq));
    add.delete(id);
  } else if (seq > (add.get(id)?.s ?? -1)) {
    add.set(id, { o: order, s: seq });
  }
}

/** Undefined when none is left to remember. */
export function mergePendingOrders(
  stored: PendingTeacherOrders | undefined,
  epoch: number,
  { add, drop }: PendingOrderDelta,
  cap = MAX_PENDING,
): PendingTeacherOrders | undefined {
  const entries = new Map(stored?.epoch === epoch ? Object.entries(stored.entries) : []);
  for (const [id, seq] of drop) if ((entries.get(id)?.s ?? seq) < seq) entries.delete(id);
  for (const [id, entry] of add) if ((entries.get(id)?.s ?? -1) < entry.s) entries.set(id, entry);
  if (entries.size === 0) return undefined;
  const latest = [...entries].sort(([, a], [, b]) => b.s - a.s).slice(0, cap);
  return { epoch, entries: Object.fromEntries(latest) };
}
