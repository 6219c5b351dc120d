import { type PackedBackup, packBackupText } from "./backup-container";
import { inOneEpoch, readBackupText } from "./backup-payload";
import { inBackupWorker } from "./in-backup-worker";

/** Reads and compresses all records. */
export function packBackup(): Promise<PackedBackup> {
  return inOneEpoch(
    async () => (await inBackupWorker<PackedBackup>("pack")) ?? packBackupText(readBackupText),
  );
}
