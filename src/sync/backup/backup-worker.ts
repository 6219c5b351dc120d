import { packBackupText } from "./backup-container";
import { readBackupText } from "./backup-payload";
import type { BackupOrder } from "./in-backup-worker";
import { writeExport } from "./write-export";

/** Answers with what was ordered, or with null. */
self.addEventListener("message", ({ data: order }: MessageEvent<BackupOrder>) => {
  const refuse = () => self.postMessage(null);
  if (order === "pack") {
    packBackupText(readBackupText).then(
      (packed) => self.postMessage(packed, { transfer: [packed.body.buffer] }),
      refuse,
    );
  } else writeExport(order).then((text) => self.postMessage(text), refuse);
});
