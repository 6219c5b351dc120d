import { SettingsSection } from "@/shell/controls/settings-section";
import { ToggleRow } from "../../toggle-row";
import type { SettingsPageState } from "../../use-settings-page";

export function Section({ settings, updateAiSensitiveDataConsent }: SettingsPageState) {
  return (
    settings && (
      <AiDataConsentSection
        enabled={settings.aiSensitiveDataConsent === true}
        onChange={updateAiSensitiveDataConsent}
      />
    )
  );
}

interface AiDataConsentSectionProps {
  enabled: boolean;
  onChange: (enabled: boolean) => void;
}

/** Where the teacher takes back what she once allowed when a text was asked for. */
function AiDataConsentSection({ enabled, onChange }: AiDataConsentSectionProps) {
  return (
    <SettingsSection title="حریم خصوصی">
      <ToggleRow
        title="استفاده هوش مصنوعی از اطلاعات حساس"
        description="هر زمان قابلیتی از هوش مصنوعی (مثلاً کارنامه توصیفی) به ویژگی‌های خاص یا وضعیت خانوادگی دانش‌آموزان نیاز داشته باشد، فقط با روشن بودن این گزینه به آن دسترسی دارد. به‌صورت پیش‌فرض خاموش است."
        enabled={enabled}
        onChange={onChange}
      />
    </SettingsSection>
  );
}
