import { MyClassroomsSection } from "@/setup/my-classrooms/my-classrooms-section";
import { PageHeader } from "@/shell/controls/page-header";
import { LegalSection } from "@/shell/legal/legal-section";
import { applyFontScale } from "@/shell/look/font-scale";
import { applyTheme, showTheme } from "@/shell/look/theme";
import { InstallWebAppSection } from "@/shell/update/install-web-app-section";
import { useLiveStore } from "@/shell/use-live-store";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import type { AppSettings } from "@/store/core/records";
import { FontScaleSection } from "./font-scale-section";
import { settingsService } from "./settings-service";
import { ThemeSection } from "./theme-section";

const settingsStore = createLiveQueryStore<AppSettings | null>({
  fetch: settingsService.getSettings,
  fallback: null,
  fingerprint: (settings) => `${settings?.theme}|${settings?.fontScale}`,
});

/** So far the classrooms, the looks and what concerns this device. */
export function SettingsPage() {
  const { data: settings } = useLiveStore(settingsStore);
  return (
    <div className="page">
      <PageHeader title="تنظیمات" />
      <MyClassroomsSection />
      {settings && (
        <>
          <ThemeSection
            theme={settings.theme}
            onChange={(theme) => {
              applyTheme(theme, showTheme);
              void settingsService.updateTheme(theme);
            }}
          />
          <FontScaleSection
            fontScale={settings.fontScale ?? 1}
            onChange={(scale) => {
              applyFontScale(scale);
              void settingsService.updateFontScale(scale);
            }}
          />
          <InstallWebAppSection />
        </>
      )}
      <LegalSection />
    </div>
  );
}
