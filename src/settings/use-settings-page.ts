import { useEffect, useRef, useState } from "react";
import { getActiveClassroom } from "@/shell/classroom/active-classroom";
import { applyFontScale, normalizeFontScale } from "@/shell/look/font-scale";
import { applyTheme, showTheme } from "@/shell/look/theme";
import { useLiveQuery } from "@/shell/use-live-query";
import { useWrite } from "@/shell/use-write";
import type { AppSettings, Theme } from "@/store/core/records";
import { settingsService, type TeacherFormValues } from "./settings-service";

const SUCCESS_MS = 3000;
const LOAD_ERROR = { errorMessage: "خطا در بارگذاری اطلاعات" };

export type ShownSettings = Pick<
  AppSettings,
  | "theme"
  | "fontScale"
  | "progressAlertsEnabled"
  | "examAlertsEnabled"
  | "aiSensitiveDataConsent"
  | "lastBackupAt"
>;

/** Only what the page shows: every round of synchronisation writes to the settings row. */
async function readShownSettings(): Promise<ShownSettings | undefined> {
  const row = await settingsService.getSettings();
  if (!row) return undefined;
  const { theme, fontScale, progressAlertsEnabled, examAlertsEnabled } = row;
  const { aiSensitiveDataConsent, lastBackupAt } = row;
  return {
    theme,
    fontScale,
    progressAlertsEnabled,
    examAlertsEnabled,
    aiSensitiveDataConsent,
    ...(lastBackupAt && { lastBackupAt }),
  };
}

const readTeacher = () => settingsService.getTeacher();

export type SettingsPageState = ReturnType<typeof useSettingsPage>;

/** What the sections of the settings page show and store together. */
export function useSettingsPage() {
  const teacher = useLiveQuery(readTeacher, [], LOAD_ERROR);
  const classroom = useLiveQuery(getActiveClassroom, [], LOAD_ERROR);
  const settings = useLiveQuery(readShownSettings, [], LOAD_ERROR);
  const { isBusy: isSaving, error: writeError, run } = useWrite();
  const [successMessage, showSuccess] = useSuccessMessage();

  return {
    teacher: teacher.data,
    classroom: classroom.data,
    settings: settings.data,
    isLoading: teacher.isLoading || classroom.isLoading || settings.isLoading,
    isSaving,
    error: writeError ?? teacher.error ?? classroom.error ?? settings.error ?? undefined,
    successMessage,

    async updateTeacher(values: TeacherFormValues): Promise<boolean> {
      const isStored = await run(() => settingsService.updateTeacher(values), "خطا در ذخیره اطلاعات معلم");
      if (isStored) showSuccess("اطلاعات معلم ذخیره شد");
      return isStored;
    },

    // These show at once. A refused write says nothing: the next start shows what is stored.
    async updateTheme(theme: Theme): Promise<void> {
      applyTheme(theme, showTheme);
      await settingsService.updateTheme(theme).catch(() => undefined);
    },
    async updateFontScale(scale: number): Promise<void> {
      const fontScale = normalizeFontScale(scale);
      applyFontScale(fontScale);
      await settingsService.updateFontScale(fontScale).catch(() => undefined);
    },
    async updateAiSensitiveDataConsent(isGiven: boolean): Promise<void> {
      await settingsService.updateAiSensitiveDataConsent(isGiven).catch(() => undefined);
    },
    async updateProgressAlertsEnabled(isOn: boolean): Promise<void> {
      await settingsService.updateProgressAlertsEnabled(isOn).catch(() => undefined);
    },
    async updateExamAlertsEnabled(isOn: boolean): Promise<void> {
      await settingsService.updateExamAlertsEnabled(isOn).catch(() => undefined);
    },
  };
}

/** A newer message has its own time. */
function useSuccessMessage() {
  const [message, setMessage] = useState<string>();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  function show(text: string) {
    clearTimeout(timer.current);
    setMessage(text);
    timer.current = setTimeout(() => setMessage(undefined), SUCCESS_MS);
  }
  return [message, show] as const;
}
