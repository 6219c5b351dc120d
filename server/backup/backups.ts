import { z } from "zod";
import { backupWeight, isSharpDrop } from "@/store/rules/backup-weight";
import type { Queries, Value } from "../database/database";
import { logFailure } from "../errors";
import type { Services } from "../services";
import { removeContainer } from "./containers";

/** As many of an account's newest backups stay. */
const KEPT = 5;
const DAY = 24 * 60 * 60_000;

/** What devices are told of a backup. */
export interface BackupInfo {
  backupId: string;
  sizeBytes: number;
  checksum: string;
  schemaVersion: number;
  appVersion: string;
  entityCounts: Record<string, number>;
  createdAt: string;
  committedAt: string;
  /** An earlier, fuller one that stays as long as the newest is nearly empty beside it. */
  pinned: boolean;
}

const row = z.object({
  id: z.string(),
  size_bytes: z.number(),
  checksum: z.string(),
  schema_version: z.number(),
  app_version: z.string(),
  entity_counts: z.string(),
  created_at: z.number(),
  committed_at: z.number(),
});

/** The account's whole backups, newest first. */
export async function listBackups(queries: Queries, accountId: string): Promise<BackupInfo[]> {
  const rows = await queries.select(
    row,
    `SELECT * FROM backups WHERE account_id = ? AND committed_at IS NOT NULL
      ORDER BY committed_at DESC, rowid DESC`,
    [accountId],
  );
  const backups = rows.map((found) => ({
    backupId: found.id,
    sizeBytes: found.size_bytes,
    checksum: found.checksum,
    schemaVersion: found.schema_version,
    appVersion: found.app_version,
    entityCounts: JSON.parse(found.entity_counts),
    createdAt: new Date(found.created_at).toISOString(),
    committedAt: new Date(found.committed_at).toISOString(),
  }));
  const weights = backups.map(({ entityCounts }) => backupWeight(entityCounts) ?? 0);
  const fullest = Math.max(...weights);
  const pinned = isSharpDrop(weights[0] ?? 0, fullest) ? weights.indexOf(fullest) : undefined;
  return backups.map((backup, index) => ({ ...backup, pinned: index === pinned }));
}

export async function forgetSurplusBackups(queries: Queries, accountId: string) {
  const surplus = (await listBackups(queries, accountId)).slice(KEPT).filter(({ pinned }) => !pinned);
  await forgetBackups(queries, "id IN (SELECT value FROM json_each(?))", [
    JSON.stringify(surplus.map(({ backupId }) => backupId)),
  ]);
}

/** Once the transaction has ended, `removeForgottenContainers` must follow. */
export async function forgetBackups(queries: Queries, condition: string, args: readonly Value[]) {
  await queries.run(`INSERT INTO forgotten_backups SELECT id FROM backups WHERE ${condition}`, args);
  await queries.run("DELETE FROM backup_keys WHERE backup_id IN (SELECT id FROM forgotten_backups)");
  await queries.run("DELETE FROM backups WHERE id IN (SELECT id FROM forgotten_backups)");
}

/** Also done daily, for what a killed server has left behind. */
export async function removeForgottenContainers({ database, dataDir }: Services) {
  const forgotten = await database.select(z.object({ id: z.string() }), "SELECT id FROM forgotten_backups");
  for (const { id } of forgotten) {
    try {
      await removeContainer(dataDir, id);
      await database.run("DELETE FROM forgotten_backups WHERE id = ?", [id]);
    } catch (error) {
      logFailure(`The file of backup ${id} can't be removed`, error);
    }
  }
}

/** What the daily clean-up does for backups. */
export async function tidyBackups(services: Services) {
  const { database, now } = services;
  await database.transaction(async (queries) => {
    await queries.run("DELETE FROM backup_keys WHERE expires_at <= ?", [now()]);
    await forgetBackups(queries, "committed_at IS NULL AND created_at <= ?", [now() - DAY]);
  });
  await removeForgottenContainers(services);
}
