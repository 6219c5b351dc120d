import type { AppSettings } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";

/** What the settings row knows of a day. It is read on its own, for every round of synchronisation writes that row. */
export interface DayFlags {
  /** Whether the teacher has closed the day for this classroom. */
  isEnded: boolean;
  progressAlertsEnabled: boolean;
  examAlertsEnabled: boolean;
  /** Whether the model may be told of named students. */
  hasAiConsent: boolean;
}

/** A mark without a list of classrooms counts for all of them. */
export function isDayEnded(
  { dayEndedDate, dayEndedClassroomIds }: Pick<AppSettings, "dayEndedDate" | "dayEndedClassroomIds">,
  date: string,
  classroomId: string,
): boolean {
  return dayEndedDate === date && (dayEndedClassroomIds?.includes(classroomId) ?? true);
}

export async function readDayFlags(classroomId: string, date: string): Promise<DayFlags> {
  const settings = await repositories.appSettings.getSettings();
  return {
    isEnded: settings !== null && isDayEnded(settings, date, classroomId),
    progressAlertsEnabled: settings?.progressAlertsEnabled ?? true,
    examAlertsEnabled: settings?.examAlertsEnabled ?? true,
    hasAiConsent: settings?.aiSensitiveDataConsent ?? false,
  };
}
