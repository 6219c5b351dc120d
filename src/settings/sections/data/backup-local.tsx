import { LocalBackupSection } from "@/sync/backup/local-backup-section";
import type { SettingsPageState } from "../../use-settings-page";
// Comes along, so that a lost connection doesn't keep a backup from being made.
import "../../backup-file";

export function Section({ settings, isBackingUp, backup, isRestoring, restore }: SettingsPageState) {
  return (
    <LocalBackupSection
      lastBackupAt={settings?.lastBackupAt}
      isBackingUp={isBackingUp}
      onBackup={backup}
      isRestoring={isRestoring}
      onRestore={restore}
    />
  );
}
