import { useState } from "react";
import { getActiveClassroom, requireActiveClassroom } from "@/shell/classroom/active-classroom";
import { useWrite, type Write } from "@/shell/use-write";
import { contentSyncService } from "./content-sync-service";
import type { EditsChoice } from "./update-section";

/** Where the teacher has to decide before the update can go on. */
interface Question {
  grade: number;
  editedCount: number;
  /** The one in question, and those after it. */
  sections: readonly number[];
}

export type InstallSection = (grade: number, section: number, choice?: EditsChoice) => Promise<unknown>;

/** Installs sections one after the other, and asks where the teacher has edited some of their topics. */
export function useSectionUpdates(install: InstallSection, fallback: Parameters<Write["run"]>[1]) {
  const { error, run, clearError } = useWrite();
  const [downloading, setDownloading] = useState<number>();
  const [question, setQuestion] = useState<Question>();

  async function update(grade: number, sections: readonly number[], answer?: EditsChoice): Promise<void> {
    const failures: unknown[] = [];
    for (const [place, section] of sections.entries()) {
      // She may have gone to a class of another grade meanwhile.
      if ((await getActiveClassroom())?.grade !== grade) break;
      const choice = place === 0 ? answer : undefined;
      try {
        const editedCount = choice ? 0 : await contentSyncService.countEditedTopics(grade, section);
        if (editedCount) {
          setQuestion({ grade, editedCount, sections: sections.slice(place) });
          break;
        }
        setDownloading(section);
        await install(grade, section, choice);
      } catch (failure) {
        failures.push(failure);
      }
      setDownloading(undefined);
    }
    if (failures.length) throw failures.at(-1);
  }

  return {
    /** The section that is coming now. */
    downloading,
    error,
    clearError,
    /** How many topics of the next section she has edited, while she is asked what becomes of them. */
    editedCount: question?.editedCount,
    async start(sections: readonly number[]): Promise<void> {
      await run(async () => update((await requireActiveClassroom()).grade, sections), fallback);
    },
    async answer(choice: EditsChoice): Promise<void> {
      setQuestion(undefined);
      if (question) await run(() => update(question.grade, question.sections, choice), fallback);
    },
    stop: () => setQuestion(undefined),
  };
}
