import { readActiveSubjects } from "@/content/lesson-bank/active-subjects";
import { chapterOf } from "@/content/lesson-bank/chapters";
import type { MediaRef, Subject, Worksheet } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { type ChapterBankData, chapterBankData, chapterNumbersOf } from "./chapter-bank";

export interface SubjectWorksheets {
  subject: Subject;
  chapterGroups: ChapterWorksheetGroup[];
}

export interface ChapterWorksheetGroup {
  chapterNumber: number;
  worksheets: Worksheet[];
  /** As the lesson plans name them, unfiltered. */
  mediaWorksheetRefs: MediaRef[];
}

/** What the curriculum offers the active classroom besides its lesson plans. */
export const contentBankService = {
  async getSubjectsForActiveClassroom(): Promise<{ grade: number; subjects: Subject[] }> {
    const { classroom, subjects } = await readActiveSubjects();
    return { grade: classroom.grade, subjects };
  },

  async getChaptersForSubject(grade: number, subjectId: string): Promise<number[]> {
    return chapterNumbersOf(await repositories.lessonContent.getByGradeSubject(grade, subjectId));
  },

  async getChapterData(
    grade: number,
    subjectId: string,
    subjectName: string,
    chapterNumber: number,
  ): Promise<ChapterBankData> {
    const contents = await repositories.lessonContent.getByGradeSubject(grade, subjectId);
    return chapterBankData(contents, { grade, subjectId, subjectName, chapterNumber });
  },

  async getWorksheetOverview(): Promise<SubjectWorksheets[]> {
    const { grade, subjects } = await contentBankService.getSubjectsForActiveClassroom();
    const [worksheets, contents] = await Promise.all([
      repositories.worksheet.getByGrade(grade),
      repositories.lessonContent.getByGrade(grade),
    ]);
    const plansWithSheets = contents.filter(({ media }) => media?.worksheet?.length);
    return subjects.flatMap((subject) => {
      const isOfSubject = ({ subjectId }: { subjectId: string }) => subjectId === subject.id;
      const [library, plans] = [worksheets.filter(isOfSubject), plansWithSheets.filter(isOfSubject)];
      const chapterGroups = chapterNumbersOf([...library, ...plans]).map((chapterNumber) => ({
        chapterNumber,
        worksheets: library.filter((sheet) => chapterOf(sheet) === chapterNumber),
        mediaWorksheetRefs: plans
          .filter((plan) => chapterOf(plan) === chapterNumber)
          .flatMap(({ media }) => media.worksheet),
      }));
      return chapterGroups.length > 0 ? [{ subject, chapterGroups }] : [];
    });
  },
};

export function worksheetCount({ chapterGroups }: SubjectWorksheets): number {
  return chapterGroups.reduce(
    (count, { worksheets, mediaWorksheetRefs }) => count + worksheets.length + mediaWorksheetRefs.length,
    0,
  );
}
