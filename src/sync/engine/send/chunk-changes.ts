import type { PushLimits } from "@/store/core/wire";
import type { PlannedChange } from "./plan-input";

/** What a body holds besides its changes. */
export const ENVELOPE_BYTES = 256;
/** The server encrypts parts of each student. */
const MAX_STUDENTS = 200;

const encoder = new TextEncoder();

export function jsonBytes(value: unknown): number {
  return encoder.encode(JSON.stringify(value)).length;
}

/** Cuts the changes, in their order, into batches under the limits. One that is too large by itself stands alone. */
export function chunkChanges(changes: readonly PlannedChange[], limits: PushLimits): PlannedChange[][] {
  const batches: PlannedChange[][] = [];
  let batch: PlannedChange[] = [];
  let size = ENVELOPE_BYTES;
  let students = 0;
  for (const planned of changes) {
    const isStudent = planned.change.entity === "students";
    const isFull =
      batch.length >= limits.maxChanges ||
      size + planned.bytes + 1 > limits.maxBytes ||
      (isStudent && students === MAX_STUDENTS);
    if (batch.length === 0 || isFull) {
      batch = [];
      batches.push(batch);
      size = ENVELOPE_BYTES;
      students = 0;
    }
    batch.push(planned);
    size += planned.bytes + 1;
    if (isStudent) students++;
  }
  return batches;
}
