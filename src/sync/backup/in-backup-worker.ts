import { runInWorker } from "@/platform/run-in-worker";
import type { ExportKind } from "./account-data-texts";

/** A packed backup, or the text of an exported file. */
export type BackupOrder = "pack" | ExportKind;

/** Goes through all records beside the page, which would stand still for seconds. Null where that can't be. */
export function inBackupWorker<Answer>(order: BackupOrder): Promise<Answer | null> {
  const start = () => new Worker(new URL("./backup-worker.ts", import.meta.url), { type: "module" });
  return runInWorker(start, order);
}
