import { InstallWebAppSection } from "@/shell/update/install-web-app-section";
import type { SettingsPageState } from "../../use-settings-page";

export function Section({ settings }: SettingsPageState) {
  return settings && <InstallWebAppSection />;
}
