import { browserStorage } from "@/platform/storage";
import { backupWeight, isSharpDrop, WEIGHED_TABLES } from "@/store/rules/backup-weight";
import { isRecord } from "@/store/rules/untrusted";
import type { BackupStatus } from "./backup-answers";
import type { BackupCounts } from "./backup-payload";
import type { BackupResult, CloudBackupError } from "./cloud-backup-service";

/** How far this device has fallen behind the latest backup. */
export interface BackupDrop {
  localWeight: number;
  serverWeight: number;
  serverCommittedAt?: string | undefined;
  /** The fullest of the server's tables first. */
  tables: { table: string; local: number; server: number }[];
}

type GuardVerdict =
  | { action: "proceed"; reason: "no_server_backup" | "server_without_counts" | "no_drop" }
  | { action: "hold"; reason: "server_unknown"; error: CloudBackupError }
  | { action: "hold"; reason: "sharp_drop"; comparison: BackupDrop };

/** Keeps an emptied or new device from putting next to nothing in the place of a full backup. */
export function decideBackupGuard(local: BackupCounts, status: BackupResult<BackupStatus>): GuardVerdict {
  if (!status.ok) return { action: "hold", reason: "server_unknown", error: status.error };
  const { latest } = status.data;
  if (!latest) return { action: "proceed", reason: "no_server_backup" };
  const { entityCounts: server, committedAt } = latest;
  const [localWeight = 0, serverWeight] = [backupWeight(local), backupWeight(server)];
  if (!server || serverWeight === undefined) return { action: "proceed", reason: "server_without_counts" };
  if (!isSharpDrop(localWeight, serverWeight)) return { action: "proceed", reason: "no_drop" };
  const tables = WEIGHED_TABLES.map((table) => ({
    table,
    local: local[table] ?? 0,
    server: server[table] ?? 0,
  }));
  return {
    action: "hold",
    reason: "sharp_drop",
    comparison: {
      localWeight,
      serverWeight,
      serverCommittedAt: committedAt,
      tables: tables.filter((row) => row.local > 0 || row.server > 0).sort((a, b) => b.server - a.server),
    },
  };
}

const HOLD_KEY = "dorvik.backup.autoHold";

/** Why the automatic backup has stopped, for as long as it has. */
export function readAutoHold(): BackupDrop | undefined {
  const hold = browserStorage.readJson(HOLD_KEY);
  return isDrop(hold) ? hold : undefined;
}

export function writeAutoHold(drop: BackupDrop | undefined): void {
  if (drop) browserStorage.writeJson(HOLD_KEY, drop);
  else browserStorage.remove(HOLD_KEY);
}

function isDrop(value: unknown): value is BackupDrop {
  return (
    isRecord(value) &&
    typeof value.localWeight === "number" &&
    typeof value.serverWeight === "number" &&
    Array.isArray(value.tables)
  );
}
