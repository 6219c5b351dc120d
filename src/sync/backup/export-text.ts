import type { ExportKind } from "./account-data-texts";
import { inBackupWorker } from "./in-backup-worker";
import { writeExport } from "./write-export";

/** The content of a file with all records, for a restore or for a spreadsheet. */
export async function exportText(kind: ExportKind): Promise<string> {
  return (await inBackupWorker<string>(kind)) ?? writeExport(kind);
}
