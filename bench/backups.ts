import { openBackupContainer, sealBackupContainer } from "@/sync/backup/backup-container";
import { validateBackup } from "@/sync/backup/backup-payload";
import { buildExportFile } from "@/sync/backup/export-data";
import { packBackup } from "@/sync/backup/pack-backup";
import { restoreBackupPayload } from "@/sync/backup/restore-backup";

const KEY = "0123456789abcdef".repeat(4);

/** What becomes of three school years in a backup and in a spreadsheet. Too slow to be measured more than once. */
export async function timeBackups() {
  const csv = await timed(() => buildExportFile("attendance"));
  const pack = await timed(async () => sealBackupContainer(await packBackup(), KEY));
  const restore = await timed(async () => {
    const payload: unknown = JSON.parse(await openBackupContainer(pack.result.bytes, KEY));
    if (!validateBackup(payload)) throw new Error("The backup can't be restored.");
    await restoreBackupPayload(payload);
  });
  return { csv: csv.time, pack: pack.time, wait: pack.wait, restore: restore.time };
}

/** Also tells for how long a tap had to wait at most. */
async function timed<Result>(work: () => Promise<Result>) {
  const start = performance.now();
  let [last, wait] = [start, 0];
  const look = () => {
    const now = performance.now();
    wait = Math.max(wait, now - last);
    last = now;
  };
  const clock = setInterval(look, 5);
  const result = await work();
  look();
  clearInterval(clock);
  return { result, time: last - start, wait };
}
