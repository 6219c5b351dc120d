import { errorSentence } from "@/shell/error-sentence";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import type { LessonContent, MediaRef, Subject } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { lessonOrderKey } from "@/store/rules/lesson-sequence";
import { contentBankService } from "./content-bank-service";

interface ContentBrowseData {
  grade: number | undefined;
  subjects: readonly Subject[];
  /** By subject id, as they are taught. */
  contentsBySubject: ReadonlyMap<string, readonly LessonContent[]>;
}

export async function loadContentBrowseData(): Promise<ContentBrowseData> {
  const { grade, subjects } = await contentBankService.getSubjectsForActiveClassroom();
  const contents = await Promise.all(
    subjects.map(
      async ({ id }) => [id, await repositories.lessonContent.getByGradeSubject(grade, id)] as const,
    ),
  );
  return { grade, subjects, contentsBySubject: new Map(contents) };
}

/** Only what the page shows: a changed wording comes with the next visit. */
export function contentBrowseFingerprint({ grade, subjects, contentsBySubject }: ContentBrowseData): string {
  const ids = (refs: readonly MediaRef[] | null | undefined) => refs?.map(({ assetId }) => assetId) ?? [];
  return JSON.stringify([
    grade,
    subjects.map(({ id, name, sortOrder }) => [id, name, sortOrder]),
    [...contentsBySubject.values()].map((contents) =>
      contents.map((content) => [
        content.id,
        lessonOrderKey(content),
        content.topic,
        content.chapterNumber,
        content.examSampleQuestions?.length ?? 0,
        ids(content.media?.examFile),
        ids(content.media?.interactiveExam),
      ]),
    ),
  ]);
}

export const contentBrowseStore = createLiveQueryStore<ContentBrowseData>({
  fetch: loadContentBrowseData,
  fallback: { grade: undefined, subjects: [], contentsBySubject: new Map() },
  fingerprint: contentBrowseFingerprint,
  errorMessage: (error) => errorSentence(error, "خطا در بارگذاری"),
});
