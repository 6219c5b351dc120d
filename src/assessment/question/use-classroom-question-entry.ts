import { useState } from "react";
import { daysSince } from "@/roster/day-gaps";
import { getLastAssessedMap } from "@/roster/last-assessment";
import { requireActiveClassroomId } from "@/shell/classroom/active-classroom";
import { errorSentence } from "@/shell/error-sentence";
import { useLiveQuery } from "@/shell/use-live-query";
import { useToday } from "@/shell/use-today";
import { useWrite } from "@/shell/use-write";
import { repositories } from "@/store/repositories/repositories";
import type { QuestionRowState } from "../student-question-row";
import { useAssessedClass } from "../use-assessed-class";
import { useMarks } from "../use-marks";

/** "suggested": whoever has waited longest comes first. */
type SortMode = "suggested" | "number";

async function readLastAssessed(isSubjectKnown: boolean, subjectId: string | undefined) {
  if (!isSubjectKnown) return;
  return { subjectId, dates: await getLastAssessedMap(await requireActiveClassroomId(), subjectId) };
}

export function useClassroomQuestionEntry() {
  const { subjects, students, scale, ...loading } = useAssessedClass();
  const { marks, setLevel, setScore, ...marking } = useMarks();
  const [chosenSubjectId, setChosenSubjectId] = useState<string>();
  const [topic, setTopic] = useState("");
  const [sortMode, setSortMode] = useState<SortMode>("suggested");
  const [savedCount, setSavedCount] = useState<number>();
  const { isBusy: isSaving, error: saveError, run, clearError } = useWrite();

  if (!chosenSubjectId && subjects[0]) setChosenSubjectId(subjects[0].id);
  const subject = subjects.find(({ id }) => id === chosenSubjectId);

  const isMarking = marks.size > 0;
  const today = useToday();
  const newest = useLiveQuery(readLastAssessed, [!loading.isLoading, subject?.id], {
    errorMessage: (error) => errorSentence(error, "خطا در بارگذاری"),
    fingerprint: (data) => JSON.stringify([data.subjectId, ...data.dates]),
  });
  // Rows must not move under her thumb. And a failed read after a save takes nothing away from the page.
  const [lastAssessed, setLastAssessed] = useState(newest.data);
  const isOfSubject = lastAssessed !== undefined && lastAssessed.subjectId === subject?.id;
  if (newest.data && newest.data !== lastAssessed && !(isMarking && isOfSubject)) {
    setLastAssessed(newest.data);
  }

  const rows = students.map((student): QuestionRowState => {
    const lastAssessedDate = lastAssessed?.dates.get(student.id) ?? null;
    return {
      student,
      level: marks.get(student.id)?.level ?? null,
      score: marks.get(student.id)?.score ?? null,
      lastAssessedDate,
      daysSinceAssessed: lastAssessedDate === null ? null : daysSince(lastAssessedDate, today),
    };
  });
  const states = sortMode === "suggested" ? longestWaitFirst(rows) : rows;

  const asked = states.filter(({ level }) => level);

  function setSelectedSubjectId(id: string) {
    if (id === chosenSubjectId) return;
    setChosenSubjectId(id);
    marking.clear();
    setTopic("");
    setSavedCount(undefined);
    clearError();
  }

  async function save() {
    if (!subject || asked.length === 0) return;
    setSavedCount(undefined);
    const isStored = await run(async () => {
      const classroomId = await requireActiveClassroomId();
      await repositories.classroomQuestion.bulkSave(
        asked.flatMap(({ student, level, score }) =>
          level
            ? {
                classroomId,
                studentId: student.id,
                subjectId: subject.id,
                date: marks.get(student.id)?.day ?? today,
                performanceLevel: level,
                note: topic.trim() || undefined,
                score: scale === "numeric20" ? (score ?? undefined) : undefined,
              }
            : [],
        ),
      );
    }, "خطا در ذخیره");
    if (!isStored) return;
    marking.drop(marks);
    setTopic((now) => (now === topic ? "" : now));
    setSavedCount(asked.length);
  }

  return {
    subjects,
    subject,
    setSelectedSubjectId,
    topic,
    setTopic,
    states,
    setLevel,
    setScore,
    scale,
    sortMode,
    setSortMode,
    isLoading: loading.isLoading || (!lastAssessed && !newest.error),
    loadError: loading.error ?? (isOfSubject ? null : newest.error),
    isSaving,
    saveError,
    markedCount: asked.length,
    save,
    savedCount,
  };
}

/** Students who have waited equally long keep the order of names. */
function longestWaitFirst(rows: readonly QuestionRowState[]): QuestionRowState[] {
  const waitOf = ({ daysSinceAssessed }: QuestionRowState) => daysSinceAssessed ?? Number.MAX_SAFE_INTEGER;
  return [...rows].sort((a, b) => waitOf(b) - waitOf(a));
}
