import { isLive } from "@/store/core/ids";
import type { SyncedRow } from "./synced-row";

const FULL_TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d{1,6})?(Z|[+-]\d\d:\d\d)$/;

/** When the teacher last changed the row. Undefined for a row that only names a day, or nothing. */
export function editTimeOf(row: SyncedRow): string | undefined {
  return isLive(row) ? fullTime(row.updatedAt) : (fullTime(row.deletedAt) ?? fullTime(row.updatedAt));
}

function fullTime(value: unknown): string | undefined {
  return typeof value === "string" && FULL_TIME.test(value) && !Number.isNaN(Date.parse(value))
    ? value
    : undefined;
}

/** What the server is told. A restored backup counts as edited when it was restored, or the state it replaces would win. */
export function editedAt(
  row: SyncedRow,
  { nowIso, restoredAt }: { nowIso: string; restoredAt?: string },
): string {
  const time = editTimeOf(row) ?? nowIso;
  return restoredAt && Date.parse(time) < Date.parse(restoredAt) ? restoredAt : time;
}
