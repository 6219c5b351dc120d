import type { Table } from "dexie";
import { isTeacherOwned } from "@/content/model/topic-ownership";
import type { LocalDatabase } from "@/store/core/db";
import { isLive } from "@/store/core/ids";
import { readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import type { SyncCounts, SyncSettings } from "@/store/core/sync-settings";
import { SYNC_TABLES, type SyncTable } from "@/store/rules/sync-entities";
import { rewriteRows, visitInPieces, withoutSeq } from "./rows-in-pieces";
import { INITIAL_COMPLETE } from "./send/initial-walk";
import type { SyncedRow } from "./synced-row";

/** "adopt": the local records become the account's. "set_aside": they make room for what the account holds. */
type SwitchMode = "adopt" | "set_aside";

/**
 * Binds the local data to another account. Whoever has found with `hasServerSeqs` that no row has met a server says so:
 * then a year of attendance needn't be read while the teacher's taps wait.
 */
export async function switchLocalDataToAccount(
  database: LocalDatabase,
  accountKey: string,
  time: string,
  mode: SwitchMode,
  hasSeqs = true,
): Promise<void> {
  await database.transaction("rw", tablesOfSwitch(database), async () => {
    const settings = await readSettingsRow(database);
    const epoch = settings?.syncEpoch ?? 0;
    if (mode === "set_aside") await rewriteRows(database, (row, table) => setAside(row, table, time));
    else if (hasSeqs) await rewriteRows(database, withoutSeq);
    await writeSyncSettings(database, {
      syncAccountId: accountKey,
      syncCursor: 0,
      syncEpoch: epoch + 1,
      syncPendingBatch: undefined,
      syncLostCount: 0,
      ...initialUploadAfterSwitch(mode),
    });
  });
}

/** Whether a server has ever said anything of a row. Reads all rows in pieces, so not to be called inside a transaction. */
export async function hasServerSeqs(database: LocalDatabase): Promise<boolean> {
  for (const name of SYNC_TABLES) {
    let hasSeq = false;
    await visitInPieces(
      database,
      name,
      (rows) => {
        hasSeq ||= rows.some(({ _seq }) => _seq !== undefined);
      },
      "r",
    );
    if (hasSeq) return true;
  }
  return false;
}

/** Whatever forgets or replaces the server's word on rows does it in one go with the settings. */
export function tablesOfSwitch(database: LocalDatabase): Table[] {
  return [...SYNC_TABLES.map((name) => database.table(name)), database.appSettings];
}

/** The classrooms and timetables of the setup go, so that the account's own take their place. */
function setAside(row: SyncedRow, table: SyncTable, time: string): SyncedRow | undefined {
  const goes = (table === "classrooms" || table === "weeklySchedules") && isLive(row);
  const hasState = "_dirty" in row || "_seq" in row || "_syncErr" in row;
  if (!goes && !hasState) return undefined;
  const { _dirty, _seq, _syncErr, ...content } = row;
  return { ...content, ...(goes && { deletedAt: time, updatedAt: time }) };
}

/** What is still to be uploaded after a switch: everything, or nothing. */
export function initialUploadAfterSwitch(mode: SwitchMode): Partial<SyncSettings> {
  return {
    syncInitialUploadDone: false,
    syncInitialProgress: mode === "adopt" ? undefined : { ...INITIAL_COMPLETE, sent: 0, total: 0 },
    syncAccountChoice: undefined,
    syncServerGen: undefined,
    syncRepair: undefined,
  };
}

const MADE_BY_SETUP: ReadonlySet<SyncTable> = new Set([
  "teachers",
  "classrooms",
  "weeklySchedules",
  "lessonContent",
]);

/** Whether the device holds no more than the first run has made, which may make room without a question. */
export async function isOnboardingOnly(database: LocalDatabase): Promise<boolean> {
  for (const name of SYNC_TABLES) {
    if (MADE_BY_SETUP.has(name)) continue;
    if (await database.table(name).filter(isLive).first()) return false;
  }
  const touched = await database.lessonContent
    .filter(
      (row) =>
        isLive(row) && (isTeacherOwned(row) || row._dirty === 1 || typeof row.teacherPlanOrder === "number"),
    )
    .first();
  return !touched;
}

export async function localCounts(database: LocalDatabase): Promise<SyncCounts> {
  const [classrooms, students] = await Promise.all([
    database.classrooms.filter(isLive).count(),
    database.students.filter(isLive).count(),
  ]);
  return { classrooms, students };
}
