import { runInWorker } from "@/platform/run-in-worker";
import { type PackedBackup, packBackupText } from "./backup-container";
import { inOneEpoch, readBackupText } from "./backup-payload";

/** Reads and compresses all records in a worker: the teacher takes attendance meanwhile. */
export function packBackup(): Promise<PackedBackup> {
  const startWorker = () => new Worker(new URL("./pack-worker.ts", import.meta.url), { type: "module" });
  return inOneEpoch(
    async () => (await runInWorker<PackedBackup>(startWorker, null)) ?? packBackupText(readBackupText),
  );
}
