import { useState } from "react";
import { useLiveStore } from "@/shell/use-live-store";
import { chapterBankData, chapterNumbersOf } from "./chapter-bank";
import { contentBrowseStore } from "./content-browse-store";

interface Place {
  subjectId?: string;
  chapter?: number;
}

/** Where the teacher is in the content bank: among the subjects, in one of them, or in a chapter. */
export function useContentBrowser(asked: { subjectId: string | null; chapter: string | null }) {
  const { data, isLoading, error } = useLiveStore(contentBrowseStore);
  const { grade, subjects, contentsBySubject } = data;
  const [place, setPlace] = useState<Place>({});
  const [isAskedOpen, setAskedOpen] = useState(false);

  // The address leads in once; its subject may still be on its way.
  if (!isAskedOpen && asked.subjectId && subjects.some(({ id }) => id === asked.subjectId)) {
    setAskedOpen(true);
    setPlace({
      subjectId: asked.subjectId,
      chapter: asked.chapter === null ? undefined : Number(asked.chapter),
    });
  }

  const subject = subjects.find(({ id }) => id === place.subjectId);
  const contents = (subject && contentsBySubject.get(subject.id)) ?? [];
  return {
    isLoading,
    error,
    subjects,
    subject,
    chapters: chapterNumbersOf(contents),
    chapterData:
      subject && grade !== undefined && place.chapter !== undefined
        ? chapterBankData(contents, {
            grade,
            subjectId: subject.id,
            subjectName: subject.name,
            chapterNumber: place.chapter,
          })
        : undefined,
    openSubject: (subjectId: string) => setPlace({ subjectId }),
    openChapter: (chapter: number) => setPlace({ subjectId: place.subjectId, chapter }),
    backToSubjects: () => setPlace({}),
    backToChapters: () => setPlace({ subjectId: place.subjectId }),
  };
}
