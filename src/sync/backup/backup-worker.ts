import { db } from "@/store/core/db";
import { packBackupText } from "./backup-container";
import { readBackupText } from "./backup-payload";
import type { BackupOrder } from "./in-backup-worker";
import { writeExport } from "./write-export";

/** Answers with what was ordered, or with null. */
self.addEventListener("message", async ({ data: order }: MessageEvent<BackupOrder>) => {
  const answer = await carryOut(order).catch(() => null);
  await endReading().catch(() => {});
  self.postMessage(answer, { transfer: answer instanceof Object ? [answer.body.buffer] : [] });
});

const carryOut = (order: BackupOrder) =>
  order === "pack" ? packBackupText(readBackupText) : writeExport(order);

/**
 * The answer ends this worker. In Safari one that ends before its last reading is complete leaves the database open, and
 * signing out can't delete it. What was read comes before that moment, the result of a whole transaction after it.
 */
const endReading = () => db.transaction("r", db.appSettings, () => db.appSettings.count());
