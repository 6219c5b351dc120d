import { isTeacherOwned } from "@/content/model/topic-ownership";
import {
  emptyPendingDelta,
  notePendingOrder,
  orderFromOrderOnly,
  type PendingOrderDelta,
} from "@/content/packages/plan-orders";
import { currentTime } from "@/platform/clock";
import type { LocalDatabase } from "@/store/core/db";
import { isLive } from "@/store/core/ids";
import { forgetProgressCheck } from "@/store/core/settings-row";
import type { ReturnedClassrooms } from "@/store/core/sync-settings";
import type { PulledRecord, PulledSheet } from "@/store/core/wire";
import { groupBy } from "@/store/rules/group-by";
import { isSheetEntity, type RecordTable, SHEET_TABLE, type SheetTable } from "@/store/rules/sync-entities";
import { editTimeOf } from "../edit-time";
import { isRevertReplay, mergeServerEntry, mergeServerRecord } from "../merge-server-rows";
import type { PullStats } from "../pull-stats";
import { representative } from "../sheet-rows";
import { isTopicRow, readSheet, type SyncedRow, syncedTable } from "../synced-row";
import { isCounted, noteTouched, type PullTouched } from "../touched";

interface ApplyOptions {
  /** The kinds of records that this pull is about. */
  known: readonly string[];
  /** For deletions that don't tell their own time. */
  serverTime: string;
  /** The server was set back to older data: what was edited here since then is newer than what it sends. */
  isAfterReset: boolean;
  /** How far this device's clock is behind the server's. What a fast one keeps too readily, the server judges. */
  slowMs: number;
  stats: PullStats;
  touched: PullTouched;
}

export interface Section {
  grade: number;
  section: number;
}

interface AppliedChanges {
  /** Teacher's orders of topics that are not here yet. */
  orders: PendingOrderDelta;
  /** Where another device took an edited topic back to its original, by "grade:section". */
  reverted: Map<string, Section>;
  returned: ReturnedClassrooms;
  /** Kinds of records that this version doesn't know. */
  unknown: Set<string>;
}

/** Writes the changes into their tables, never over a row that holds something unsent. To be called inside a transaction. */
export async function applyPulledChanges(
  database: LocalDatabase,
  changes: readonly (PulledRecord | PulledSheet)[],
  options: ApplyOptions,
): Promise<AppliedChanges> {
  const { known, stats } = options;
  const applied: AppliedChanges = {
    orders: emptyPendingDelta(),
    reverted: new Map(),
    returned: {},
    unknown: new Set(),
  };
  const records: PulledRecord[] = [];
  const sheets: PulledSheet[] = [];
  for (const change of changes) {
    stats.changes++;
    if ("corrupt" in change && change.corrupt) stats.corrupt++;
    else if (typeof change.id !== "string" || typeof change.seq !== "number") stats.unknown++;
    else if (!known.includes(change.entity)) {
      stats.unknown++;
      if (typeof change.entity === "string") applied.unknown.add(change.entity);
    } else if (!isSheetChange(change)) records.push(change);
    else if (change.header && change.entries) sheets.push(change);
    else stats.corrupt++;
  }
  for (const [table, ofTable] of groupBy(records, ({ entity }) => entity))
    for (const once of inTurns(ofTable)) await applyRecords(database, table, once, options, applied);
  for (const [table, ofTable] of groupBy(sheets, ({ entity }) => SHEET_TABLE[entity]))
    for (const once of inTurns(ofTable)) await applySheets(database, table, once, options);
  return applied;
}

/** A page may tell of a row more than once: each turn holds it once, in the order of the page. */
function inTurns<Change extends { id: string }>(changes: readonly Change[]): Iterable<Change[]> {
  const turns = new Map<string, number>();
  const turnOf = ({ id }: Change) => {
    const turn = (turns.get(id) ?? 0) + 1;
    turns.set(id, turn);
    return turn;
  };
  return groupBy(changes, turnOf).values();
}

const isSheetChange = (change: PulledRecord | PulledSheet): change is PulledSheet =>
  isSheetEntity(change.entity);

async function applyRecords(
  database: LocalDatabase,
  table: RecordTable,
  changes: readonly PulledRecord[],
  options: ApplyOptions,
  applied: AppliedChanges,
): Promise<void> {
  const { stats, touched, serverTime } = options;
  const stored = await syncedTable(database, table).bulkGet(changes.map(({ id }) => id));
  const writes: SyncedRow[] = [];
  changes.forEach((change, index) => {
    const { id, seq, deleted, payload = null, t, backSince = seq } = change;
    const local = stored[index];
    if (local?._dirty) {
      stats.skippedDirty++;
      return;
    }
    if (typeof local?._seq === "number" && local._seq >= seq) {
      stats.alreadyHave++;
      return;
    }
    const kept = newerHere(table, local, change, options);
    if (kept) {
      writes.push(kept);
      stats.skippedDirty++;
      return;
    }
    const merged = mergeServerRecord(
      table,
      id,
      local,
      { deleted: Boolean(deleted), payload, t },
      seq,
      serverTime,
    );
    if (!merged) {
      if (table === "lessonContent" && !local) {
        if (payload?.orderOnly) stats.orderOnlyMissing++;
        notePendingOrder(applied.orders, id, payload, seq);
      }
      return;
    }
    writes.push(merged);
    stats.applied++;
    if (table === "classrooms" && typeof local?.deletedAt === "string" && isLive(merged))
      applied.returned[id] = { deletedAt: local.deletedAt, seq: backSince };
    if (isTopicRow(table, local) && payload && isRevertReplay(local, payload)) {
      const { grade, section } = merged;
      if (typeof grade === "number" && typeof section === "number")
        applied.reverted.set(`${grade}:${section}`, { grade, section });
    }
    noteTouched(touched, table, local, merged);
  });
  await syncedTable(database, table).bulkPut(writes);
  if (writes.length > 0 && isCounted(table)) await forgetProgressCheck(database);
}

/** During a repair this device may know more than the server. The row then goes up once more. */
function newerHere(
  table: RecordTable,
  local: SyncedRow | undefined,
  { payload, t, seq }: PulledRecord,
  { isAfterReset, slowMs }: ApplyOptions,
): SyncedRow | undefined {
  // With a sequence it has come from the server, and the server has the last word.
  if (!local || local._seq !== undefined) return undefined;
  if (isTopicRow(table, local)) {
    const isOwned = isTeacherOwned(local);
    const order = payload?.orderOnly ? orderFromOrderOnly(payload) : undefined;
    const hasPlace = typeof local.teacherPlanOrder === "number";
    // A server that doesn't know her text, or her place for the topic, can't have taken it back.
    if (order !== undefined && (isOwned || (order === null && hasPlace)))
      return { ...asUnsent(local, seq), ...(order !== null && { teacherPlanOrder: order }) };
    if (!isOwned) return undefined;
  }
  return isAfterReset && isNewerThan(t, local, slowMs) ? asUnsent(local, UNSEEN) : undefined;
}

async function applySheets(
  database: LocalDatabase,
  name: SheetTable,
  changes: readonly PulledSheet[],
  { stats, isAfterReset, slowMs }: ApplyOptions,
): Promise<void> {
  const table = syncedTable(database, name);
  const stored = await Promise.all(
    changes.map(({ id, header }) => readSheet(database, name, { id, ...header })),
  );
  const writes: SyncedRow[] = [];
  changes.forEach(({ header, entries, untouched = [] }, index) => {
    const rowsByStudent = groupBy(stored[index] ?? [], ({ studentId }) => studentId);
    for (const [studentId, entry] of Object.entries(entries)) {
      const rows = rowsByStudent.get(studentId);
      const seq = entry.s ?? 0;
      if (rows?.some((row) => row._dirty)) stats.skippedDirty++;
      else if (rows?.every((row) => typeof row._seq === "number" && row._seq >= seq)) stats.alreadyHave++;
      else if (
        isAfterReset &&
        rows &&
        (isNewerThan(entry.t, representative(rows), slowMs) ||
          (untouched.includes(studentId) && isMarkFromBefore(representative(rows))))
      ) {
        writes.push(...rows.map((row) => asUnsent(row, UNSEEN)));
        stats.skippedDirty++;
      } else {
        writes.push(...mergeServerEntry({ table: name, header, studentId }, rows ?? [], entry));
        stats.applied++;
      }
    }
  });
  await table.bulkPut(writes);
}

/** The server has lost it, and no student who was only left present since may take its place, however much later. */
function isMarkFromBefore(row: SyncedRow): boolean {
  return row._seq === undefined && isLive(row) && row.status !== "present";
}

/** Only what stems from before the reset: a row with a sequence has come from the server since. */
function isNewerThan(serverTime: number | undefined, row: SyncedRow, slowMs: number): boolean {
  if (serverTime === undefined || row._seq !== undefined) return false;
  const time = Date.parse(editTimeOf(row) ?? "");
  // What this clock hasn't reached yet was written by another, which may be right.
  const isOwnTime = time <= currentTime().getTime();
  return time + (isOwnTime ? slowMs : 0) > serverTime;
}

/**
 * The server knows the row, but what is here is no answer to what stands there. Another device may send something still
 * newer before this one does, so the later edit has to win.
 */
const UNSEEN = 0;

/** Goes up as an edit of the server's state with that number. With an old refusal on it, it would wait for ever. */
function asUnsent({ _syncErr, ...row }: SyncedRow, seq: number): SyncedRow {
  return { ...row, _dirty: 1, _seq: seq };
}
