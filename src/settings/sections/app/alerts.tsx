import { SettingsSection } from "@/shell/controls/settings-section";
import { ToggleRow } from "../../toggle-row";
import type { SettingsPageState } from "../../use-settings-page";

export function Section({
  settings,
  updateProgressAlertsEnabled,
  updateExamAlertsEnabled,
}: SettingsPageState) {
  return (
    settings && (
      <AlertsSection
        progressEnabled={settings.progressAlertsEnabled ?? true}
        onProgressChange={updateProgressAlertsEnabled}
        examEnabled={settings.examAlertsEnabled ?? true}
        onExamChange={updateExamAlertsEnabled}
      />
    )
  );
}

interface AlertsSectionProps {
  progressEnabled: boolean;
  onProgressChange: (enabled: boolean) => void;
  examEnabled: boolean;
  onExamChange: (enabled: boolean) => void;
}

/** Which reminders the home page may show. */
function AlertsSection({ progressEnabled, onProgressChange, examEnabled, onExamChange }: AlertsSectionProps) {
  return (
    <SettingsSection title="هشدارها">
      <ToggleRow
        title="هشدار عقب‌ماندگی از بودجه‌بندی"
        description="وقتی روشن باشد، اگر درسی از بودجه‌بندی عقب بیفتد در صفحه‌ی خانه هشدار داده می‌شود. وضعیت پیشرفت هر درس همیشه در گزارش تدریس هم هست."
        enabled={progressEnabled}
        onChange={onProgressChange}
      />
      <hr className="border-line" />
      <ToggleRow
        title="یادآوری آزمون پایان فصل"
        description="وقتی آخرین مبحث یک فصل تدریس شد، در صفحه‌ی خانه یادآوری می‌شود که وقت آزمون مدادکاغذی است. اگر برای آن فصل آزمون ثبت کرده باشی، یادآوری خودش خاموش می‌شود."
        enabled={examEnabled}
        onChange={onExamChange}
      />
    </SettingsSection>
  );
}
