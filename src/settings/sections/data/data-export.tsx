import { SettingsSection } from "@/shell/controls/settings-section";
import { EXPORT_INTRO, EXPORT_TITLE } from "@/sync/backup/account-data-texts";
import { DataExportPanel } from "@/sync/backup/data-export-panel";

export function Section() {
  return (
    <SettingsSection title={EXPORT_TITLE} bare>
      <p className="px-1 text-muted-foreground text-sm">{EXPORT_INTRO}</p>
      <DataExportPanel />
    </SettingsSection>
  );
}
