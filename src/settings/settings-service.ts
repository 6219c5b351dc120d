import { getActiveClassroom } from "@/shell/classroom/active-classroom";
import { deviceService } from "@/shell/server/device-service";
import { db } from "@/store/core/db";
import type { AppSettings, Look, Sex, Teacher, Theme } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { repositories } from "@/store/repositories/repositories";
import { mergeChanges } from "@/store/rules/merge-changes";
import { teacherGender } from "@/store/rules/teacher-gender";
import { validateBackup } from "@/sync/backup/backup-payload";
import { updateClassroom } from "./update-classroom";

export interface TeacherFormValues {
  fullName: string;
  sex: "male" | "female";
}

/** Her gender may not be settled yet. */
export type OpenedTeacher = Pick<TeacherFormValues, "fullName"> & { sex: Sex | undefined };

/** A teacher as her form shows her. */
export function teacherValuesOf(teacher: Teacher): OpenedTeacher {
  return { fullName: teacher.fullName, sex: teacherGender(teacher) };
}

/** Belongs to a tab that comes after the first one. */
const backupFile = () => import("./backup-file");

/** What the settings page reads and stores. Showing a choice on the page is the caller's part. */
export const settingsService = {
  getTeacher: (): Promise<Teacher | null> => repositories.teacher.getCurrent(),

  /**
   * Saving settles the teacher's gender, whatever was assumed before. Of a form that says what it was `opened` with, only
   * what she has changed there is stored.
   */
  async updateTeacher(values: TeacherFormValues, opened?: OpenedTeacher): Promise<Teacher> {
    const teacher = await db.transaction("rw", db.teachers, async () => {
      const stored = await repositories.teacher.getCurrent();
      if (!stored) throw new TeacherError("معلم یافت نشد");
      const { fullName, sex = values.sex } = opened
        ? mergeChanges<OpenedTeacher>(values, opened, teacherValuesOf(stored))
        : values;
      return (await repositories.teacher.patch({ fullName, sex, sexConfirmed: true })) ?? stored;
    });
    void deviceService.syncTeacherName(teacher.fullName);
    return teacher;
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

  /** Gives the sentence that says where the file lies. */
  exportBackup: async (): Promise<string> => (await backupFile()).exportBackup(),
  validateBackup,
  importBackup: async (file: File): Promise<void> => (await backupFile()).importBackup(file),
};

async function store(fields: Partial<AppSettings>): Promise<void> {
  await repositories.appSettings.patch(fields);
}
