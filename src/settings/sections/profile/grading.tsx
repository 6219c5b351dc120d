import { GradingSection } from "../../grading-section";
import type { SettingsPageState } from "../../use-settings-page";

export function Section({ teacher }: SettingsPageState) {
  return teacher && <GradingSection />;
}
