import { BACKUP_KEYS, type BackupKey } from "./backup-keys";
import { isRecord } from "./untrusted";

/** What a backup holds besides the records that a teacher has entered. */
const WEIGHTLESS = ["teachers", "subjects", "teachingProgress", "appSettings"] as const;
export type WeighedKey = Exclude<BackupKey, (typeof WEIGHTLESS)[number]>;

export const WEIGHED_TABLES = BACKUP_KEYS.filter(
  (key): key is WeighedKey => !(WEIGHTLESS as readonly string[]).includes(key),
);

/** How many records a backup holds, by the row counts of its tables. Undefined when it came without any counts. */
export function backupWeight(counts: unknown): number | undefined {
  if (!isRecord(counts)) return undefined;
  return WEIGHED_TABLES.reduce((sum, table) => {
    const count = counts[table];
    return typeof count === "number" && Number.isInteger(count) && count > 0 ? sum + count : sum;
  }, 0);
}

/** Whether so little is left that the fuller backup must not be given up for it. */
export const isSharpDrop = (weight: number, fullerWeight: number) => weight * 2 < fullerWeight;
