import type { Table } from "dexie";
import { db } from "@/store/core/db";
import { now } from "@/store/core/ids";
import { readSettingsRow } from "@/store/core/settings-row";
import { stripSyncState } from "@/store/core/stamped-writes";
import { BACKUP_KEYS, type BackupKey } from "@/store/rules/backup-keys";
import { isRecord } from "@/store/rules/untrusted";
import { stripSyncSettings } from "../engine/sync-resets";

/** All that the teacher has on this device, without the device's identity and without what synchronisation notes. */
export interface BackupPayload {
  exportedAt: string;
  appVersion: string;
  formatVersion?: number;
  /** An array of rows under each key. A file of another version may lack some. */
  data: Partial<Record<BackupKey, unknown>>;
}

/** How many rows stand under each key. Keys without rows are left out. */
export type BackupCounts = Readonly<Record<string, number>>;

interface BackupRow {
  readonly id: string;
  readonly [field: string]: unknown;
}

const FORMAT_VERSION = 2;
/** How many rows are read at once: a tap of the teacher waits for them, where a whole table would hold it back for seconds. */
const PIECE = 500;

export function tableOf(key: BackupKey): Table<BackupRow, string> {
  return db.table(key === "localLessonContent" ? "lessonContent" : key);
}

export function buildBackupPayload(): Promise<BackupPayload> {
  return inOneEpoch(async () => {
    const data: BackupPayload["data"] = {};
    for (const key of BACKUP_KEYS) {
      const pieces: object[][] = [];
      for await (const rows of readRows(key)) pieces.push(rows);
      data[key] = pieces.flat();
    }
    return { ...(await readBackupHead()), data };
  });
}

/** The same payload as pieces of its JSON text: only some hundred rows are in memory at a time. */
export async function* readBackupText(): AsyncGenerator<string> {
  yield `${JSON.stringify(await readBackupHead()).slice(0, -1)},"data":{`;
  for (const [place, key] of BACKUP_KEYS.entries()) {
    yield `${place ? "," : ""}"${key}":[`;
    let separator = "";
    for await (const rows of readRows(key)) {
      if (rows.length === 0) continue;
      yield separator + JSON.stringify(rows).slice(1, -1);
      separator = ",";
    }
    yield "]";
  }
  yield "}}";
}

/** A restore or a change of account in between would mix two states: then the reading begins again. */
export async function inOneEpoch<Result>(read: () => Promise<Result>): Promise<Result> {
  for (;;) {
    const before = await readSettingsRow(db);
    const result = await read();
    if ((await readSettingsRow(db))?.syncEpoch === before?.syncEpoch) return result;
  }
}

export async function readBackupHead() {
  const settings = await readSettingsRow(db);
  return {
    exportedAt: now(),
    appVersion: settings?.appVersion ?? "1.0.0",
    formatVersion: FORMAT_VERSION,
  };
}

async function* readRows(key: BackupKey): AsyncGenerator<object[]> {
  const table = tableOf(key);
  let last: string | undefined;
  do {
    const rest = last === undefined ? table.orderBy("id") : table.where("id").above(last);
    const rows = await rest.limit(PIECE).toArray();
    last = rows.length === PIECE ? rows.at(-1)?.id : undefined;
    if (key === "localLessonContent")
      yield rows.filter(({ source }) => source === "local").map(stripSyncState);
    else yield rows.map(key === "appSettings" ? cleanSettings : stripSyncState);
  } while (last !== undefined);
}

function cleanSettings(row: BackupRow): object {
  const { deviceId, deviceToken, apiBaseUrl, apiEndpoints, cloudBackupAt, ...settings } = row;
  return { ...stripSyncState(stripSyncSettings(settings)), contentSeedVersion: 0 };
}

/** Whether what a file or a server gave can be restored. */
export function validateBackup(value: unknown): value is BackupPayload {
  if (!isRecord(value) || !isRecord(value.data)) return false;
  const { exportedAt, appVersion, data } = value;
  return (
    typeof exportedAt === "string" &&
    typeof appVersion === "string" &&
    [data.teachers, data.classrooms, data.students].every(Array.isArray)
  );
}

export function countEntities({ data }: Pick<BackupPayload, "data">): BackupCounts {
  const lengths = Object.entries(data).map(([key, rows]) => [key, Array.isArray(rows) ? rows.length : 0]);
  return Object.fromEntries(lengths.filter(([, length]) => length));
}

/** What `countEntities` would say of a payload built now. */
export async function countBackupRows(): Promise<BackupCounts> {
  const counts: Record<string, number> = {};
  for (const key of BACKUP_KEYS) {
    let count = 0;
    if (key !== "localLessonContent") count = await tableOf(key).count();
    else for await (const rows of readRows(key)) count += rows.length;
    if (count) counts[key] = count;
  }
  return counts;
}
