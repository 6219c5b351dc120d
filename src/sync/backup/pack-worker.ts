import { packBackupText } from "./backup-container";
import { readBackupText } from "./backup-payload";

/** Answers with a `PackedBackup`, or with null. */
self.addEventListener("message", () => {
  packBackupText(readBackupText).then(
    (packed) => self.postMessage(packed, { transfer: [packed.body.buffer] }),
    () => self.postMessage(null),
  );
});
