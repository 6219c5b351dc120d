import { FontScaleSection } from "../../font-scale-section";
import type { SettingsPageState } from "../../use-settings-page";

export function Section({ settings, updateFontScale }: SettingsPageState) {
  return settings && <FontScaleSection fontScale={settings.fontScale ?? 1} onChange={updateFontScale} />;
}
