import { LocalBackupSection } from "@/sync/backup/local-backup-section";
import type { SettingsPageState } from "../../use-settings-page";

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
