import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import type { MediaRef, Subject, Worksheet } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { repositories } from "@/store/repositories/repositories";
import { isSubjectOfClassroom } from "@/store/rules/subject-filters";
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
    const classroomId = await getActiveClassroomId();
    if (!classroomId) throw new TeacherError("کلاس فعال یافت نشد");
    const classroom = await repositories.classroom.getById(classroomId);
    if (!classroom) throw new TeacherError("کلاس یافت نشد");
    const subjects = (await repositories.subject.getAll())
      .filter((subject) => isSubjectOfClassroom(subject, classroom))
      .sort((a, b) => a.sortOrder - b.sortOrder);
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
        worksheets: library.filter((sheet) => sheet.chapterNumber === chapterNumber),
        mediaWorksheetRefs: plans
          .filter((plan) => plan.chapterNumber === chapterNumber)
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
