import type { Table } from "dexie";
import { revertedToOriginal } from "@/content/model/reverted-to-original";
import { isAppCreated } from "@/content/model/topic-ownership";
import { outdatePackage } from "@/content/packages/installed-packages";
import { refreshActiveClassroomStore } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import { applySyncIdPlans } from "@/store/core/id-plans";
import type { AppSettings } from "@/store/core/records";
import { fillFromUpgrades } from "@/store/core/schema";
import { readSettingsRow } from "@/store/core/settings-row";
import { stripSyncState } from "@/store/core/stamped-writes";
import { TeacherError } from "@/store/core/teacher-error";
import { BACKUP_KEYS, type BackupKey } from "@/store/rules/backup-keys";
import { withSyncPaused } from "../engine/round-tracking";
import { stripSyncSettings, syncSettingsAfterRestore } from "../engine/sync-resets";
import { writeAutoHold } from "./backup-guard";
import { type BackupPayload, tableOf, validateBackup } from "./backup-payload";

/** Always this device's own, also where it has none: those of a file could lead its calls to a foreign server. */
const IDENTITY = [
  "phone",
  "deviceId",
  "deviceToken",
  "apiBaseUrl",
  "apiEndpoints",
  "cloudBackupAt",
] as const satisfies readonly (keyof AppSettings)[];

export const NO_BACKUP_TEXT = "فایل پشتیبان معتبر نیست";

/** Rows added at once. More cost memory and gain nothing. */
const PIECE = 5000;

/**
 * Puts a payload that has passed `validateBackup` in the place of this device's records, or changes nothing.
 * Whoever calls this loads the page afresh.
 */
export async function restoreBackupPayload({ data }: BackupPayload): Promise<void> {
  await withSyncPaused(() =>
    db.transaction("rw", [...BACKUP_KEYS.map(tableOf), db.contentPackages], async () => {
      const previous = await readSettingsRow(db);
      for (const key of BACKUP_KEYS) {
        await (key === "localLessonContent" ? takeBackTopics() : tableOf(key).clear());
        await addRows(key, data[key]);
      }
      await applySyncIdPlans((name) => db.table(name));
      await restoreSettings(previous);
    }),
  );
  // What held the automatic backup back is no longer so.
  writeAutoHold(undefined);
  // Other tabs hear of their new classrooms.
  await refreshActiveClassroomStore().catch(() => undefined);
}

/** Reads a file that the teacher has chosen. */
export async function readBackupFile(file: File): Promise<BackupPayload> {
  const payload: unknown = JSON.parse(await file.text());
  if (!validateBackup(payload)) throw new TeacherError(NO_BACKUP_TEXT);
  return payload;
}

/** Of the lesson plans only the teacher's own go. What she has edited is official again, for its package counts as installed. */
async function takeBackTopics(): Promise<void> {
  const topics = await db.lessonContent.filter(({ source }) => source === "local").toArray();
  await db.lessonContent.bulkDelete(topics.filter(isAppCreated).map(({ id }) => id));
  const official = topics.filter((topic) => !isAppCreated(topic)).map(revertedToOriginal);
  await db.lessonContent.bulkPut(official.map(stripSyncState));
  for (const topic of official) if (topic.source === "index") await outdatePackage(db.contentPackages, topic);
}

async function addRows(key: BackupKey, given: unknown): Promise<void> {
  const table: Table<object, string> = tableOf(key);
  const rows = Array.isArray(given) ? given : [];
  for (let start = 0; start < rows.length; start += PIECE) {
    const piece = rows.slice(start, start + PIECE).map((row) => {
      const added = stripSyncState(key === "appSettings" ? withoutIdentity(row) : row);
      fillFromUpgrades(table.name, added);
      return added;
    });
    await (key === "localLessonContent" ? table.bulkPut(piece) : table.bulkAdd(piece));
  }
}

function withoutIdentity(row: object): object {
  const settings = stripSyncSettings(row);
  for (const field of IDENTITY) Reflect.deleteProperty(settings, field);
  return settings;
}

async function restoreSettings(previous: AppSettings | null): Promise<void> {
  const restored = (await readSettingsRow(db)) ?? previous;
  if (!restored) return;
  const own = [...IDENTITY, "contentSeedVersion"].map((field) => [
    field,
    previous && Reflect.get(previous, field),
  ]);
  await db.appSettings.put({
    ...stripSyncSettings(restored),
    ...Object.fromEntries(own.filter(([, value]) => value != null)),
    ...syncSettingsAfterRestore(previous),
  });
}
