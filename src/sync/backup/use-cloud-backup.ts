import { useState } from "react";
import { useLiveQuery } from "@/shell/use-live-query";
import type { BackupInfo } from "./backup-answers";
import { type BackupDrop, readAutoHold } from "./backup-guard";
import { CLOUD_BACKUP_ERROR_TEXTS, formatBackupSize } from "./backup-texts";
import { type BackupFailure, cloudBackupService } from "./cloud-backup-service";

type View =
  | { name: "idle" }
  | { name: "confirmingDrop"; drop: BackupDrop }
  | { name: "choosing"; backups: readonly BackupInfo[] }
  | { name: "confirming"; backup: BackupInfo };

const readLastBackupAt = () => cloudBackupService.lastBackupAt();

/** Where the teacher stands between making a backup on the server and getting one back. */
export function useCloudBackup() {
  const { data: lastBackupAt, isLoading } = useLiveQuery(readLastBackupAt, [], { errorMessage: "" });
  const [hold, setHold] = useState(readAutoHold);
  const [view, setView] = useState<View>({ name: "idle" });
  const [running, setRunning] = useState<"backup" | "restore">();
  const [message, setMessage] = useState<{ isGood: boolean; text: string }>();

  function fail({ error }: BackupFailure, detail?: string) {
    setView({ name: "idle" });
    setMessage({ isGood: false, text: [CLOUD_BACKUP_ERROR_TEXTS[error], detail].filter(Boolean).join("\n") });
  }

  return {
    lastBackupAt,
    isLoading,
    hold,
    view,
    isSaving: running === "backup",
    isBusy: running === "restore",
    message,
    cancel: () => setView({ name: "idle" }),
    choose: (backup: BackupInfo) => setView({ name: "confirming", backup }),

    async backUp(acceptDrop = false) {
      setRunning("backup");
      setMessage(undefined);
      const result = await cloudBackupService.backupNow({ acceptDrop });
      setRunning(undefined);
      if (result.ok) {
        setHold(undefined);
        setView({ name: "idle" });
        setMessage({ isGood: true, text: `پشتیبان ذخیره شد (${formatBackupSize(result.data.sizeBytes)})` });
      } else if (result.drop) {
        setView({ name: "confirmingDrop", drop: result.drop });
      } else {
        fail(result, result.isReadable ? result.message : undefined);
      }
    },

    async list() {
      setRunning("restore");
      setMessage(undefined);
      const result = await cloudBackupService.status();
      setRunning(undefined);
      if (!result.ok) fail(result);
      else if (result.data.backups.length) setView({ name: "choosing", backups: result.data.backups });
      else setMessage({ isGood: false, text: "هنوز پشتیبانی روی سرور نداری." });
    },

    async restore({ backupId }: BackupInfo) {
      setRunning("restore");
      setMessage(undefined);
      const result = await cloudBackupService.restore(backupId);
      // Until the page is there anew, the button stays busy.
      if (result.ok) return location.reload();
      setRunning(undefined);
      fail(result);
    },
  };
}
