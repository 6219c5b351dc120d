import { OfflineContentSection } from "@/content/offline/offline-content-section";
import type { SettingsPageState } from "../../use-settings-page";

export function Section({ classroom }: SettingsPageState) {
  return classroom && <OfflineContentSection key={classroom.grade} grade={classroom.grade} />;
}
