import { getActiveClassroom } from "@/shell/classroom/active-classroom";
import { deviceService } from "@/shell/server/device-service";
import type { AppSettings, Look, Teacher, Theme } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { repositories } from "@/store/repositories/repositories";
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
};

async function store(fields: Partial<AppSettings>): Promise<void> {
  await repositories.appSettings.patch(fields);
}
