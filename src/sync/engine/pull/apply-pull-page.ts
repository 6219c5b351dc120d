import type { Table } from "dexie";
import { forgetSectionVersionNotified } from "@/content/packages/content-marks";
import { outdatePackage } from "@/content/packages/installed-packages";
import { mergePendingOrders } from "@/content/packages/plan-orders";
import type { LocalDatabase } from "@/store/core/db";
import { now } from "@/store/core/ids";
import { readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import type { SyncSettings } from "@/store/core/sync-settings";
import type { SyncPullPage } from "@/store/core/wire";
import { isRecordEntity, isSheetEntity, SHEET_TABLE, type SyncTable } from "@/store/rules/sync-entities";
import { EpochChanged } from "../epoch";
import type { PullStats } from "../pull-stats";
import type { PullTouched } from "../touched";
import { applyPulledChanges } from "./apply-pulled-changes";
import { areSameEntities, sortedNames } from "./known-entities";

/** Which page was asked for. */
interface PullPosition {
  cursor: number;
  epoch: number;
}

/** "entities" fetches kinds of records that the cursor has passed by, with a cursor of its own. */
export type PullApplyMode =
  | { kind: "normal"; known: readonly string[] }
  | { kind: "entities"; known: readonly string[]; isFinal: boolean };

/**
 * Stores what a page holds together with the cursor behind it, or nothing: false when the local state has moved on
 * since the page was asked for.
 */
export async function applyPullPage(
  database: LocalDatabase,
  page: Partial<SyncPullPage>,
  position: PullPosition,
  stats: PullStats,
  touched: PullTouched,
  mode: PullApplyMode,
): Promise<boolean> {
  const changes = Array.isArray(page.changes) ? page.changes : [];
  const tables = new Set<SyncTable>();
  for (const { entity } of changes) {
    if (isRecordEntity(entity)) tables.add(entity);
    else if (isSheetEntity(entity)) tables.add(SHEET_TABLE[entity]);
  }
  // Only what the page is about is closed to the teacher's writes meanwhile.
  const scope: Table[] = [...[...tables].map((name) => database.table(name)), database.appSettings];
  if (tables.has("lessonContent")) scope.push(database.contentPackages);

  const reverted = await database.transaction("rw", scope, async () => {
    const row = await readSettingsRow(database);
    if (!row || !isStillAt(row, position, mode)) return null;
    const applied = await applyPulledChanges(database, changes, {
      known: mode.known,
      serverTime: page.serverTime ?? now(),
      isAfterReset: row.syncRepair?.why === "reset",
      slowMs: Math.max(0, row.syncClockSkewMs ?? 0),
      stats,
      touched,
    });
    const sections = [...applied.reverted.values()];
    // The next look at what the server offers brings the originals back.
    for (const section of sections) await outdatePackage(database.contentPackages, section);

    const orders = applied.orders;
    const patch: Partial<SyncSettings> = {
      ...(orders.add.size + orders.drop.size > 0 && {
        syncPendingTeacherOrders: mergePendingOrders(row.syncPendingTeacherOrders, position.epoch, orders),
      }),
      ...(Object.keys(applied.returned).length > 0 && {
        syncReturnedClassrooms: { ...row.syncReturnedClassrooms, ...applied.returned },
      }),
      ...(page.gen && !row.syncServerGen && { syncServerGen: page.gen }),
      ...(mode.kind === "normal"
        ? normalPatch(row, page.nextCursor ?? position.cursor, position, mode.known, applied.unknown)
        : entitiesPatch(row, page.nextCursor ?? position.cursor, mode)),
    };
    // Every write of the settings row wakes the screens that follow it.
    const isNews = Object.entries(patch).some(
      ([field, value]) => JSON.stringify(value) !== JSON.stringify(Reflect.get(row, field)),
    );
    if (isNews) await writeSyncSettings(database, patch);
    return sections;
  });
  for (const { grade, section } of reverted ?? []) forgetSectionVersionNotified(grade, section);
  return reverted !== null;
}

function isStillAt(row: SyncSettings, { cursor, epoch }: PullPosition, mode: PullApplyMode): boolean {
  if ((row.syncEpoch ?? 0) !== epoch) return false;
  if (mode.kind === "normal") return (row.syncCursor ?? 0) === cursor;
  const pull = row.syncEntityPull;
  return pull?.cursor === cursor && pull.epoch === epoch && areSameEntities(pull.entities, mode.known);
}

function normalPatch(
  { knownSyncEntities = [], knownSyncEntitiesCursor }: SyncSettings,
  nextCursor: number,
  { cursor }: PullPosition,
  known: readonly string[],
  unknown: ReadonlySet<string>,
): Partial<SyncSettings> {
  const without = (names: readonly string[]) => names.filter((name) => !unknown.has(name));
  if (cursor === 0) {
    return {
      syncCursor: nextCursor,
      knownSyncEntities: without(sortedNames(knownSyncEntities, known)),
      knownSyncEntitiesCursor: nextCursor,
    };
  }
  return {
    syncCursor: nextCursor,
    ...(knownSyncEntities.some((name) => unknown.has(name)) && {
      knownSyncEntities: without(knownSyncEntities),
    }),
    ...(knownSyncEntitiesCursor === cursor && { knownSyncEntitiesCursor: nextCursor }),
  };
}

function entitiesPatch(
  { knownSyncEntities = [], syncEntityPull }: SyncSettings,
  nextCursor: number,
  { known, isFinal }: Extract<PullApplyMode, { kind: "entities" }>,
): Partial<SyncSettings> {
  if (isFinal) return { knownSyncEntities: sortedNames(knownSyncEntities, known), syncEntityPull: undefined };
  return { syncEntityPull: syncEntityPull && { ...syncEntityPull, cursor: nextCursor } };
}

/** Rows that one transaction writes at most, so that a tap that comes meanwhile is stored at once. */
const ROWS_AT_ONCE = 200;

/** Stores a page as if it had come in smaller ones. Rejects with `EpochChanged` where one no longer fits. */
export async function applyInSteps(
  database: LocalDatabase,
  page: Partial<SyncPullPage>,
  { cursor, epoch }: PullPosition,
  stats: PullStats,
  touched: PullTouched,
  modeOf: (isLast: boolean) => PullApplyMode,
): Promise<void> {
  const steps = stepsOf(page);
  let position = cursor;
  for (const step of steps) {
    const mode = modeOf(step === steps.at(-1));
    const isApplied = await applyPullPage(database, step, { cursor: position, epoch }, stats, touched, mode);
    if (!isApplied) throw new EpochChanged();
    position = step.nextCursor ?? position;
  }
}

function stepsOf(page: Partial<SyncPullPage>): Partial<SyncPullPage>[] {
  const changes = Array.isArray(page.changes) ? page.changes : [];
  const steps: Partial<SyncPullPage>[] = [];
  let [start, rows] = [0, 0];
  changes.forEach((change, index) => {
    rows += "entries" in change ? Object.keys(change.entries ?? {}).length : 1;
    if (rows < ROWS_AT_ONCE || index === changes.length - 1) return;
    steps.push({ ...page, changes: changes.slice(start, index + 1), nextCursor: change.seq });
    [start, rows] = [index + 1, 0];
  });
  return [...steps, { ...page, changes: changes.slice(start) }];
}
