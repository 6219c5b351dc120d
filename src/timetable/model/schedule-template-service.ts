import type { WeekParity } from "@/store/core/records";

export interface TemplateRow {
  dayOfWeek: number;
  lessonOrder: number;
  subjectId: string;
  /** Without a value for a lesson held every week. */
  weekParity: WeekParity | undefined;
}

/** The suggested timetable of a grade. Load this module on demand: its tables weigh more than the pages that may need them. */
export class ScheduleTemplateService {
  /** Rejects when the grade lacks a subject that its timetable names. No grade has a suggested timetable yet. */
  async getTemplateForGrade(_grade: number): Promise<TemplateRow[]> {
    return [];
  }
}
