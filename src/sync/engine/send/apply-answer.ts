import type { LocalDatabase } from "@/store/core/db";
import { now } from "@/store/core/ids";
import { forgetProgressCheck, readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import type { ChangeRef, PendingSyncBatch, RowVersion, SyncEchoTrack } from "@/store/core/sync-settings";
import type { SyncPushResponse, SyncVerdict } from "@/store/core/wire";
import { SHEET_TABLE, type SyncTable } from "@/store/rules/sync-entities";
import { assertEpoch } from "../epoch";
import { addSeqRanges } from "../seq-ranges";
import { readSheet, type SyncedRow, syncedTable } from "../synced-row";
import { emptyTouched, isCounted, noteTouched, type PullTouched } from "../touched";
import { type AnswerTimes, type Settled, settleRecord, settleStudent } from "./settle";

/** Rows in one transaction: a tap of the teacher waits until they are written. */
const MAX_ROWS = 500;

interface AnswerCounts {
  applied: number;
  lost: number;
  rejected: number;
  /** Changes with a verdict. */
  processed: number;
}

type Judged = [ref: ChangeRef, verdict: SyncVerdict];

/**
 * Writes what the server has decided about a batch, a long one in several transactions. The batch is forgotten last:
 * what a killed page leaves undone, the next answer to the same batch makes up for.
 */
export async function applyAnswer(
  database: LocalDatabase,
  { refs, initial, cursor }: PendingSyncBatch,
  answer: Partial<SyncPushResponse>,
  epoch: number,
  touched = emptyTouched(),
): Promise<AnswerCounts> {
  const verdicts = Array.isArray(answer.results) ? answer.results : [];
  const judged = refs.slice(0, answer.processed).flatMap((ref, index): Judged[] => {
    const verdict = verdicts[index];
    return verdict ? [[ref, verdict]] : [];
  });
  const counts: AnswerCounts = { applied: 0, lost: 0, rejected: 0, processed: judged.length };
  const { serverTime: time = now(), clockSkewMs = 0 } = answer;

  for (const part of cut(judged)) {
    const tables = new Set(part.map(([ref]) => ref.table));
    await database.transaction("rw", [...tables, "appSettings"], async () => {
      const settings = await readSettingsRow(database);
      assertEpoch(settings, epoch);
      const times = { time, clockSkewMs, restoredAt: settings?.syncRestoredAt };
      for (const { outcome } of await settle(database, part, times, touched)) if (outcome) counts[outcome]++;
    });
  }

  await database.transaction("rw", database.appSettings, async () => {
    const settings = await readSettingsRow(database);
    assertEpoch(settings, epoch);
    const { syncServerGen, syncCursor = 0, syncLostCount = 0, syncEchoTrack: track } = settings ?? {};
    await writeSyncSettings(database, {
      syncPendingBatch: undefined,
      ...(cursor !== undefined && cursor < syncCursor && { syncCursor: cursor }),
      syncLostCount: syncLostCount + counts.lost,
      ...(typeof answer.clockSkewMs === "number" && { syncClockSkewMs: answer.clockSkewMs }),
      ...(answer.gen && !syncServerGen && { syncServerGen: answer.gen }),
      // Where a change got no verdict, the walk over the rows has to come by once more.
      ...(initial && judged.length === refs.length && { syncInitialProgress: initial }),
      ...(initial && track?.epoch === epoch && { syncEchoTrack: trackEcho(track, judged) }),
    });
  });
  return counts;
}

function trackEcho(track: SyncEchoTrack, judged: readonly Judged[]): SyncEchoTrack {
  const seqs = judged.flatMap(([, { status, seq }]) =>
    status === "applied" && typeof seq === "number" ? [seq] : [],
  );
  return {
    ...track,
    ranges: addSeqRanges(track.ranges, seqs),
    tainted: track.tainted || judged.some(([, { status }]) => status === "lost" || status === "partial"),
  };
}

/** Parts of no more rows than one transaction may write. */
function cut(judged: readonly Judged[]): Judged[][] {
  const parts: Judged[][] = [];
  let size = MAX_ROWS;
  for (const item of judged) {
    const rows = sentRows(item[0]).length;
    size += rows;
    if (size > MAX_ROWS) {
      parts.push([]);
      size = rows;
    }
    parts.at(-1)?.push(item);
  }
  return parts;
}

export function sentRows(ref: ChangeRef): RowVersion[] {
  return ref.kind === "record" ? [ref.row] : Object.values(ref.students).flatMap(({ rows }) => rows);
}

/** Reads the sent rows as they are now, and writes them as the verdicts want them. */
async function settle(
  database: LocalDatabase,
  judged: readonly Judged[],
  times: AnswerTimes,
  touched: PullTouched,
): Promise<Settled[]> {
  const refs = judged.map(([ref]) => ref);
  const stored = await readSentRows(database, refs);
  const rowsOf = (ref: ChangeRef, sent: readonly RowVersion[]) =>
    sent.flatMap(({ id }) => stored.get(ref.table)?.get(id) ?? []);

  const sheets = new Map<ChangeRef, SyncedRow[]>();
  for (const [ref, verdict] of judged) {
    const [row] = rowsOf(ref, sentRows(ref));
    const hasWinners = "winners" in verdict && verdict.winners !== undefined;
    if (ref.kind === "sheet" && hasWinners && row) sheets.set(ref, await readSheet(database, ref.table, row));
  }

  // Nothing is awaited here but the database: after a hundred other waits the transaction would be lost.
  const settled = judged.map(([ref, verdict]): Settled[] => {
    if (ref.kind === "record") {
      const [row] = rowsOf(ref, [ref.row]);
      if (!("id" in verdict)) return [];
      const result = settleRecord(ref, row, verdict, times);
      // The server's winner changes as much here as if it had been pulled.
      if (result.outcome === "lost") {
        for (const winner of result.rows) noteTouched(touched, ref.table, row, winner);
      }
      return [result];
    }
    if (!("entity" in verdict) || SHEET_TABLE[verdict.entity] !== ref.table) return [];
    const onSheet = sheets.get(ref) ?? [];
    return Object.entries(ref.students).map(([studentId, { rows }]) =>
      settleStudent(ref, studentId, rowsOf(ref, rows), onSheet, verdict, times),
    );
  });
  for (const table of stored.keys()) {
    const changed = settled.filter((_, index) => refs[index]?.table === table).flat();
    await syncedTable(database, table).bulkPut(changed.flatMap(({ rows }) => rows));
    const isReplaced = changed.some(({ outcome }) => outcome === "lost");
    if (isReplaced && isCounted(table)) await forgetProgressCheck(database);
  }
  return settled.flat();
}

async function readSentRows(
  database: LocalDatabase,
  refs: readonly ChangeRef[],
): Promise<Map<SyncTable, Map<string, SyncedRow>>> {
  const tables = new Set(refs.map(({ table }) => table));
  const read = [...tables].map(async (table) => {
    const ids = refs.filter((ref) => ref.table === table).flatMap((ref) => sentRows(ref).map(({ id }) => id));
    const rows = await syncedTable(database, table).bulkGet(ids);
    return [table, new Map(rows.flatMap((row) => (row ? [[row.id, row]] : [])))] as const;
  });
  return new Map(await Promise.all(read));
}
