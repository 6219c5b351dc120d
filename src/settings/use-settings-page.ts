import type { ClassroomFormValues } from "@/shell/classroom/classroom-schema";
import { applyFontScale, normalizeFontScale } from "@/shell/look/font-scale";
import { applyTheme, showTheme } from "@/shell/look/theme";
import { useLiveQuery } from "@/shell/use-live-query";
import { useMoment } from "@/shell/use-moment";
import { useWrite } from "@/shell/use-write";
import type { AppSettings, Theme } from "@/store/core/records";
import { isSecondaryGrade } from "@/store/rules/grades";
import { type OpenedTeacher, settingsService, type TeacherFormValues } from "./settings-service";
import type { ClassroomUpdate } from "./update-classroom";
import { useBackupFile } from "./use-backup-file";

const SUCCESS_MS = 3000;
const LOAD_ERROR = { errorMessage: "خطا در بارگذاری اطلاعات" };

type ShownSettings = Pick<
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

export type SettingsPageState = ReturnType<typeof useSettingsPage>;

/** What the sections of the settings page show and store together. */
export function useSettingsPage() {
  const teacher = useLiveQuery(settingsService.getTeacher, [], LOAD_ERROR);
  const classroom = useLiveQuery(settingsService.getActiveClassroom, [], LOAD_ERROR);
  const settings = useLiveQuery(readShownSettings, [], LOAD_ERROR);
  const { isBusy: isSaving, error: writeError, run, clearError } = useWrite();
  const [successMessage, showSuccess] = useMoment<string>(SUCCESS_MS);
  const { fileError, clearFileError, ...backupFile } = useBackupFile(showSuccess);

  return {
    ...backupFile,
    teacher: teacher.data,
    classroom: classroom.data,
    settings: settings.data,
    isLoading: teacher.isLoading || classroom.isLoading || settings.isLoading,
    isSaving,
    error: writeError ?? fileError ?? teacher.error ?? classroom.error ?? settings.error ?? undefined,
    successMessage,

    backup(): Promise<void> {
      clearError();
      return backupFile.backup();
    },
    restore(file: File): Promise<void> {
      clearError();
      return backupFile.restore(file);
    },

    async updateTeacher(values: TeacherFormValues, opened: OpenedTeacher): Promise<boolean> {
      clearFileError();
      return run(
        async () => {
          await settingsService.updateTeacher(values, opened);
          showSuccess("اطلاعات معلم ذخیره شد");
        },
        () => "خطا در ذخیره اطلاعات معلم",
      );
    },

    async updateClassroom(values: ClassroomFormValues, opened: ClassroomFormValues): Promise<boolean> {
      clearFileError();
      return run(
        async () => showSuccess(classroomMessage(await settingsService.updateClassroom(values, opened))),
        () => "خطا در ذخیره اطلاعات کلاس",
      );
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

function classroomMessage({ classroom, gradeChanged }: ClassroomUpdate): string {
  if (!gradeChanged) return "اطلاعات کلاس ذخیره شد";
  return isSecondaryGrade(classroom.grade)
    ? "اطلاعات کلاس ذخیره شد — برنامه‌ی هفتگی خالی شد؛ زنگ‌های درس‌های خودت را بچین"
    : "اطلاعات کلاس ذخیره شد — برنامه هفتگی بر اساس پایه جدید بارگذاری شد";
}
