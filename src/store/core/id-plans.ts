import type { Table } from "dexie";
import { compareText } from "@/store/rules/text-order";
import {
  aiResultId,
  type DeterministicIdTable,
  dailyNoteId,
  isLive,
  type NaturalDedupeTable,
  skippedTopicId,
  syncIdHash,
  TEACHER_ID,
  weeklyScheduleId,
} from "./ids";

/** A stored row of whatever age: only its id is sure. */
export interface PlannedRow {
  readonly id: string;
  readonly deletedAt?: unknown;
  readonly [field: string]: unknown;
}

export interface IdPlanStats {
  rows: number;
  /** Rows that went to their deterministic id. */
  moved: number;
  /** Live duplicates that became tombstones. */
  merged: number;
  /** Rows that had to leave an id which belongs to another row. */
  displaced: number;
  /** Rows for which no deterministic id or natural key can be computed. */
  orphans: number;
}

export interface IdPlan {
  /** The whole new content of the table, or null when writing `put` over the stored rows is enough. */
  rewrite: unknown[] | null;
  put: PlannedRow[];
  stats: IdPlanStats;
}

/** How the sync engine keeps the server informed of re-keyed rows. */
export interface IdMarking {
  seqOf(row: PlannedRow): number | undefined;
  isDirty(row: PlannedRow): boolean;
  mark(row: PlannedRow, source: PlannedRow, seq?: number): PlannedRow;
  forget(row: PlannedRow): PlannedRow;
}

interface IdPlanOptions {
  marking?: IdMarking;
}

function hasTextId(row: unknown): row is PlannedRow {
  return typeof row === "object" && row !== null && "id" in row && typeof row.id === "string";
}

/** Of a row without a readable time, the earliest. */
export function updateTime(row: PlannedRow): number {
  const time = typeof row.updatedAt === "string" ? Date.parse(row.updatedAt) : Number.NaN;
  return Number.isNaN(time) ? Number.NEGATIVE_INFINITY : time;
}

function latestTime(rows: readonly PlannedRow[]): string {
  const latest = rows.reduce((time, row) => Math.max(time, updateTime(row)), Number.NEGATIVE_INFINITY);
  return new Date(Number.isFinite(latest) ? latest : 0).toISOString();
}

function winnerOf(rows: readonly [PlannedRow, ...PlannedRow[]], preferredId?: string): PlannedRow {
  return rows.reduce((best, row) => (competes(row, best, preferredId) < 0 ? row : best));
}

/** Negative when `a` wins: the live row, the later one, the one at home under the id, the smaller id. */
function competes(a: PlannedRow, b: PlannedRow, preferredId?: string): number {
  const [timeA, timeB] = [updateTime(a), updateTime(b)];
  if (isLive(a) !== isLive(b)) return isLive(a) ? -1 : 1;
  if (timeA !== timeB) return timeA > timeB ? -1 : 1;
  if (a.id === preferredId) return -1;
  if (b.id === preferredId) return 1;
  return compareText(a.id, b.id);
}

export function tombstoneAt(row: PlannedRow, time: string): PlannedRow {
  const version = typeof row.version === "number" && Number.isFinite(row.version) ? row.version + 1 : 1;
  return { ...row, deletedAt: time, updatedAt: time, version };
}

export function displacedId(id: string, attempt: number): string {
  return `d.${syncIdHash(attempt ? `${id}#${attempt}` : id)}`;
}

const DETERMINISTIC_ID: Record<DeterministicIdTable, (row: PlannedRow) => string | null> = {
  teachers: () => TEACHER_ID,
  weeklySchedules: weeklyScheduleId,
  dailyNotes: dailyNoteId,
  skippedTopics: skippedTopicId,
  aiResults: aiResultId,
};

/** Moves every row to the id that its key computes to; of several rows for one id one wins, the others become tombstones. */
export function planDeterministicIds(
  table: DeterministicIdTable,
  rows: readonly unknown[],
  { marking }: IdPlanOptions = {},
): IdPlan {
  const stats: IdPlanStats = { rows: rows.length, moved: 0, merged: 0, displaced: 0, orphans: 0 };
  const strange = rows.filter((row) => !hasTextId(row));
  const known = rows.filter(hasTextId);
  const occupants = new Map(known.map((row) => [row.id, row]));
  const groups = new Map<string, [PlannedRow, ...PlannedRow[]]>();
  const orphans: PlannedRow[] = [];
  for (const row of known) {
    const target = DETERMINISTIC_ID[table](row);
    const group = target === null ? undefined : groups.get(target);
    if (target === null) orphans.push(row);
    else if (group) group.push(row);
    else groups.set(target, [row]);
  }
  stats.orphans = orphans.length;

  const kept: PlannedRow[] = [];
  const put: PlannedRow[] = [];
  const leftBehind: PlannedRow[] = [];
  const displaced: PlannedRow[] = [];

  for (const [target, group] of groups) {
    const winner = winnerOf(group, target);
    const time = latestTime(group);
    if (winner.id === target) {
      kept.push(winner);
    } else {
      stats.moved++;
      const winnerSeq = marking?.seqOf(winner);
      const occupant = occupants.get(target);
      const occupantSeq = occupant && marking?.seqOf(occupant);
      const copy = { ...winner, id: target };
      const isKnownToServer = winnerSeq !== undefined || occupantSeq !== undefined;
      kept.push(marking && isKnownToServer ? marking.mark(copy, winner, occupantSeq) : copy);
      if (marking && winnerSeq !== undefined && !groups.has(winner.id)) {
        // The server still holds the winner under its old id and has to delete it there.
        leftBehind.push(marking.mark(tombstoneAt(winner, time), winner, winnerSeq));
      }
    }
    for (const row of group) {
      if (row === winner) continue;
      let loser = row;
      if (isLive(row)) {
        stats.merged++;
        loser = tombstoneAt(row, time);
        if (marking) loser = marking.mark(loser, row, marking.seqOf(row));
      }
      if (groups.has(row.id)) {
        displaced.push(loser);
      } else {
        kept.push(loser);
        if (loser !== row) put.push(loser);
      }
    }
  }
  for (const row of orphans) (groups.has(row.id) ? displaced : kept).push(row);
  stats.displaced = displaced.length;
  if (!stats.moved && !stats.displaced) return { rewrite: null, put, stats };

  const taken = new Set([...kept, ...leftBehind].map((row) => row.id));
  const movedAside = displaced
    .sort((a, b) => compareText(a.id, b.id))
    .map((row) => {
      let attempt = 0;
      while (taken.has(displacedId(row.id, attempt))) attempt++;
      const id = displacedId(row.id, attempt);
      taken.add(id);
      return { ...(marking ? marking.forget(row) : row), id };
    });
  return { rewrite: [...kept, ...leftBehind, ...movedAside, ...strange], put: [], stats };
}

const NATURAL_KEY: Record<NaturalDedupeTable, readonly [string, string]> = {
  attendance: ["studentId", "date"],
  examResults: ["examId", "studentId"],
};

export function naturalKeyOf(table: NaturalDedupeTable, row: object): string | null {
  const parts = NATURAL_KEY[table].map((field) => Reflect.get(row, field));
  return parts.every((part) => typeof part === "string" && part) ? JSON.stringify(parts) : null;
}

/** Leaves one live row for each natural key; ids stay as they are. */
export function planNaturalDedupe(
  table: NaturalDedupeTable,
  rows: readonly unknown[],
  { marking }: IdPlanOptions = {},
): IdPlan {
  const stats: IdPlanStats = { rows: rows.length, moved: 0, merged: 0, displaced: 0, orphans: 0 };
  const put: PlannedRow[] = [];
  const groups = new Map<string, [PlannedRow, ...PlannedRow[]]>();
  for (const row of rows.filter(hasTextId)) {
    const key = naturalKeyOf(table, row);
    if (key === null) stats.orphans++;
    if (key === null || !isLive(row)) continue;
    const group = groups.get(key);
    if (group) group.push(row);
    else groups.set(key, [row]);
  }

  for (const group of groups.values()) {
    if (group.length === 1) continue;
    const winner = winnerOf(group);
    const time = latestTime(group);
    for (const row of group) {
      if (row === winner) continue;
      stats.merged++;
      const tombstone = tombstoneAt(row, time);
      put.push(marking ? marking.forget(tombstone) : tombstone);
    }
    if (!marking) continue;
    const seqs = group.map((row) => marking.seqOf(row)).filter((seq) => seq !== undefined);
    if (seqs.length || group.some((row) => marking.isDirty(row))) {
      put.push(marking.mark(winner, winner, seqs.length ? Math.max(...seqs) : undefined));
    }
  }
  return { rewrite: null, put, stats };
}

/** Must run inside a read-write transaction: a rewrite empties the table before filling it again. */
export async function applyIdPlan(table: Table<unknown, string>, { rewrite, put }: IdPlan): Promise<void> {
  if (rewrite) {
    await table.clear();
    await table.bulkAdd(rewrite);
  } else if (put.length) {
    await table.bulkPut(put);
  }
}

/** Must run inside one read-write transaction over the seven tables. */
export async function applySyncIdPlans(
  tableOf: (name: string) => Table<unknown, string>,
  options: IdPlanOptions = {},
): Promise<Record<DeterministicIdTable | NaturalDedupeTable, IdPlanStats>> {
  const apply = async (name: string, makePlan: (rows: unknown[]) => IdPlan): Promise<IdPlanStats> => {
    const plan = makePlan(await tableOf(name).toArray());
    await applyIdPlan(tableOf(name), plan);
    return plan.stats;
  };
  const rekey = (name: DeterministicIdTable) =>
    apply(name, (rows) => planDeterministicIds(name, rows, options));
  const dedupe = (name: NaturalDedupeTable) => apply(name, (rows) => planNaturalDedupe(name, rows, options));
  return {
    teachers: await rekey("teachers"),
    weeklySchedules: await rekey("weeklySchedules"),
    dailyNotes: await rekey("dailyNotes"),
    skippedTopics: await rekey("skippedTopics"),
    aiResults: await rekey("aiResults"),
    attendance: await dedupe("attendance"),
    examResults: await dedupe("examResults"),
  };
}
