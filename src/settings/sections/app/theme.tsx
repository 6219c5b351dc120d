import { ThemeSection } from "../../theme-section";
import type { SettingsPageState } from "../../use-settings-page";

export function Section({ settings, updateTheme }: SettingsPageState) {
  return settings && <ThemeSection theme={settings.theme} onChange={updateTheme} />;
}
