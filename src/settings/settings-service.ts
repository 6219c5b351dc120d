import { getActiveClassroom } from "@/shell/classroom/active-classroom";
import { deliverOutputFile } from "@/shell/output/deliver-output-file";
import { textFile } from "@/shell/output/output-file";
import { OUTPUT_DIR_HINT, saveResultMessage } from "@/shell/output/output-messages";
import { deviceService } from "@/shell/server/device-service";
import { now } from "@/store/core/ids";
import type { AppSettings, Look, Teacher, Theme } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { repositories } from "@/store/repositories/repositories";
import { getTodayString } from "@/store/rules/dates";
import { validateBackup } from "@/sync/backup/backup-payload";
import { exportText } from "@/sync/backup/export-text";
import { readBackupFile, restoreBackupPayload } from "@/sync/backup/restore-backup";
import { updateClassroom } from "./update-classroom";

export interface TeacherFormValues {
  fullName: string;
  sex: "male" | "female";
}

/** What the settings page reads and stores. Showing a choice on the page is the caller's part. */
export const settingsService = {
  getTeacher: (): Promise<Teacher | null> => repositories.teacher.getCurrent(),

  /** Saving settles the teacher's gender, whatever was assumed before. */
  async updateTeacher({ fullName, sex }: TeacherFormValues): Promise<Teacher> {
    const stored = await repositories.teacher.patch({ fullName, sex, sexConfirmed: true });
    if (!stored) throw new TeacherError("معلم یافت نشد");
    void deviceService.syncTeacherName(fullName);
    return stored;
  },

  getActiveClassroom,
  updateClassroom,

  getSettings: (): Promise<AppSettings | null> => repositories.appSettings.getSettings(),
  updateTheme: (theme: Theme) => store({ theme }),
  updateLook: (look: Look) => store({ look }),
  updateFontScale: (fontScale: number) => store({ fontScale }),
  updateAiSensitiveDataConsent: (aiSensitiveDataConsent: boolean) => store({ aiSensitiveDataConsent }),
  updateProgressAlertsEnabled: (progressAlertsEnabled: boolean) => store({ progressAlertsEnabled }),
  updateExamAlertsEnabled: (examAlertsEnabled: boolean) => store({ examAlertsEnabled }),

  /** Saves all records as a file, and gives the sentence that says where. */
  async exportBackup(): Promise<string> {
    const file = textFile({
      name: `dorvik-backup-${getTodayString()}.json`,
      mime: "application/json",
      body: await exportText("json"),
    });
    const { result, location } = await deliverOutputFile(file, "save", { keepEarlier: true });
    const isKept = result === "downloaded" || location === OUTPUT_DIR_HINT;
    // The phone empties every other folder when it needs room.
    if (!isKept) throw new Error("The backup was not saved.");
    await store({ lastBackupAt: now() });
    return saveResultMessage(result, location) || "فایل پشتیبان دانلود شد";
  },
  validateBackup,
  async importBackup(file: File): Promise<void> {
    await restoreBackupPayload(await readBackupFile(file));
  },
};

async function store(fields: Partial<AppSettings>): Promise<void> {
  await repositories.appSettings.patch(fields);
}
