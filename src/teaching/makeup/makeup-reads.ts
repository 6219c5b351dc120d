import { lessonsFingerprint } from "@/lessons/day-lessons";
import { type ChapterTopicStatus, teachingService } from "@/lessons/teaching-service";

/** For every read of the sheet. */
export const READING = { errorMessage: "خطا در بارگذاری اطلاعات", fingerprint: lessonsFingerprint };

/** Empty without a chapter. */
export async function readChapterTopics(
  classroomId: string,
  subjectId: string,
  grade: number,
  chapter: number | undefined,
): Promise<ChapterTopicStatus[]> {
  return chapter === undefined
    ? []
    : teachingService.getChapterTopics(classroomId, subjectId, grade, chapter);
}
