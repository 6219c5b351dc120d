import type { WeekParity } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { BUILT_IN_TIMETABLES } from "./built-in-timetables";

export interface TemplateRow {
  dayOfWeek: number;
  lessonOrder: number;
  subjectId: string;
  /** Without a value for a lesson held every week: `replaceSchedule` takes null for that, `undefined` keeps a stored parity. */
  weekParity: WeekParity | undefined;
}

/** The suggested timetable of a grade; secondary grades have none. */
export class ScheduleTemplateService {
  /** Rejects when the grade lacks a subject that its timetable names. */
  async getTemplateForGrade(grade: number): Promise<TemplateRow[]> {
    const subjects = await repositories.subject.getByGrade(grade);
    return BUILT_IN_TIMETABLES.filter((lesson) => lesson.grade === grade).map(
      ({ dayOfWeek, lessonOrder, subjectName, weekParity }) => {
        const subject = subjects.find(({ name }) => name === subjectName);
        if (!subject) throw new Error(`Subject not found: ${subjectName}`);
        return { dayOfWeek, lessonOrder, subjectId: subject.id, weekParity };
      },
    );
  }
}
