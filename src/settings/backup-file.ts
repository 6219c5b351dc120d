import { deliverOutputFile } from "@/shell/output/deliver-output-file";
import { textFile } from "@/shell/output/output-file";
import { OUTPUT_DIR_HINT, saveResultMessage } from "@/shell/output/output-messages";
import { now } from "@/store/core/ids";
import { repositories } from "@/store/repositories/repositories";
import { getTodayString } from "@/store/rules/dates";
import { exportText } from "@/sync/backup/export-text";
import { readBackupFile, restoreBackupPayload } from "@/sync/backup/restore-backup";

/** Saves all records as a file, and gives the sentence that says where. */
export async function exportBackup(): Promise<string> {
  const file = textFile({
    name: `dorvik-backup-${getTodayString()}.json`,
    mime: "application/json",
    body: await exportText("json"),
  });
  const { result, location } = await deliverOutputFile(file, "save", { keepEarlier: true });
  const isKept = result === "downloaded" || location === OUTPUT_DIR_HINT;
  // The phone empties every other folder when it needs room.
  if (!isKept) throw new Error("The backup was not saved.");
  await repositories.appSettings.patch({ lastBackupAt: now() });
  return saveResultMessage(result, location) || "فایل پشتیبان دانلود شد";
}

export async function importBackup(file: File): Promise<void> {
  await restoreBackupPayload(await readBackupFile(file));
}
