import { useCallback, useLayoutEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { groupByChapter } from "@/content/lesson-bank/chapters";
import { requireActiveClassroomId } from "@/shell/classroom/active-classroom";
import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { useLiveQuery } from "@/shell/use-live-query";
import { useWrite } from "@/shell/use-write";
import type { PerformanceLevel } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { toggled } from "@/store/rules/toggled";
import { activityKindOf } from "../activity-kinds";
import {
  computeOverallLevel,
  type ExpectationLevels,
  getActivityExpectationTable,
  getExpectationTable,
  projectExpectationLevels,
  ratedObjectives,
  selectTopicsFromContent,
} from "../expectation-table";
import type { QuestionRowState } from "../student-question-row";
import { useAssessedClass } from "../use-assessed-class";
import { useAssessmentDate } from "../use-assessment-date";
import { useMarks } from "../use-marks";
import { type ExamScope, type ExtraType, examScopeFields, WHOLE_SUBJECT } from "./exam-scope";
import { type NewExamResult, saveExam } from "./save-exam";

/** One level for each student, or one for each expectation of the lessons. */
export type AssessmentMode = "simple" | "expectations";

interface Prefilled {
  prefilledSubjectId?: string;
  prefilledChapter?: number;
}

const NOBODY: ReadonlyMap<string, ExpectationLevels> = new Map();
const LOAD_ERROR = { errorMessage: "خطا در بارگذاری" };

async function readLessons(grade: number | undefined, subjectId: string | undefined) {
  if (grade === undefined || !subjectId) return;
  const contents = await repositories.lessonContent.getByGradeSubject(grade, subjectId);
  const chapters = groupByChapter(contents).map(({ number }) => number);
  return { subjectId, chapters, topics: selectTopicsFromContent(contents, chapters) };
}

async function readTable(
  grade: number | undefined,
  subjectId: string | undefined,
  subjectName: string | undefined,
  choice: string,
) {
  if (grade === undefined || !subjectId) return;
  const { chapters, topicIds, activities }: ExamScope = JSON.parse(choice);
  const kind = activityKindOf(subjectName ?? "");
  const table = kind
    ? await getActivityExpectationTable(grade, subjectId, activities, kind.activities)
    : await getExpectationTable(grade, subjectId, chapters, topicIds);
  return { ...table, subjectId, choice };
}

export function useExamEntry({ prefilledSubjectId, prefilledChapter }: Prefilled) {
  const { subjects, students, scale, isLoading, error: classError } = useAssessedClass();
  const [selectedSubjectId, chooseSubject] = useState<string>();
  const [scope, setScope] = useState<ExamScope>(
    prefilledChapter === undefined ? WHOLE_SUBJECT : { ...WHOLE_SUBJECT, chapters: [prefilledChapter] },
  );
  const [chosenMode, setAssessmentMode] = useState<AssessmentMode>("simple");
  const { marks, setLevel, setScore, clear } = useMarks();
  const [ratings, setRatings] = useState(NOBODY);
  const [savedExamId, setSavedExamId] = useState<string>();
  const { isBusy: isSaving, error: saveError, run } = useWrite();

  if (!selectedSubjectId && subjects[0]) {
    const prefilled = subjects.find(({ id }) => id === prefilledSubjectId);
    chooseSubject((prefilled ?? subjects[0]).id);
  }
  const subject = subjects.find(({ id }) => id === selectedSubjectId);
  const activityKind = activityKindOf(subject?.name ?? "");

  const hasMarks = marks.size > 0 || ratings.size > 0;
  usePendingWork(hasMarks && !savedExamId, "exam-session", "ارزشیابی ثبت‌نشده");
  const [date, setDate] = useAssessmentDate(hasMarks);

  const lessons = useLiveQuery(readLessons, [subject?.grade, subject?.id], LOAD_ERROR);
  // The lessons of the subject before are of no use, and neither is its table.
  const { chapters: availableChapters = [], topics = [] } =
    (lessons.data?.subjectId === subject?.id && lessons.data) || {};
  const availableTopics = topics.filter(({ chapterNumber }) => scope.chapters.includes(chapterNumber));

  const { chapters, topicIds, activities } = scope;
  const tableRead = useLiveQuery(
    readTable,
    [subject?.grade, subject?.id, subject?.name, JSON.stringify({ chapters, topicIds, activities })],
    LOAD_ERROR,
  );
  const tableNow = tableRead.data?.subjectId === subject?.id ? tableRead.data : undefined;
  /** What the subject offers stands above the students, who would be pushed down by it. */
  const isOfferKnown =
    !subject || (!!(lessons.data ?? lessons.error) && !!(tableRead.data ?? tableRead.error));
  const [table, setTable] = useState(tableNow);
  /** The plan may change in another window: her levels would stand under objectives that she hasn't rated. */
  const isHeld = ratings.size > 0 && table?.status === "ready" && table.choice === tableNow?.choice;
  if (table !== tableNow && !isHeld) {
    setTable(tableNow);
    if (tableNow && tableNow.status !== "ready") setAssessmentMode("simple");
  }

  const assessmentMode = scale === "numeric20" ? "simple" : chosenMode;
  const expectations = table?.expectations ?? [];
  const isTableMode = assessmentMode === "expectations" && table?.status === "ready";
  const completedStudentIds = new Set(
    students
      .map(({ id }) => id)
      .filter((id) => expectations.length > 0 && expectations.every(({ key }) => ratings.get(id)?.[key])),
  );
  const states = students.map(
    (student): QuestionRowState => ({
      student,
      level: marks.get(student.id)?.level ?? null,
      score: marks.get(student.id)?.score ?? null,
    }),
  );

  const setExpectationLevel = useCallback((id: string, key: string, level: PerformanceLevel | null) => {
    setRatings((before) => {
      const { [key]: _, ...others } = before.get(id) ?? {};
      const own = level ? { ...others, [key]: level } : others;
      const after = new Map(before).set(id, own);
      if (Object.keys(own).length === 0) after.delete(id);
      return after;
    });
  }, []);

  function resultsOf({ student, level, score }: QuestionRowState): NewExamResult[] {
    const studentId = student.id;
    if (!isTableMode) {
      if (!level) return [];
      return [{ studentId, level, score: scale === "numeric20" ? (score ?? undefined) : undefined }];
    }
    const expectationLevels = projectExpectationLevels(ratings.get(studentId), expectations);
    const overall =
      completedStudentIds.has(studentId) && computeOverallLevel(Object.values(expectationLevels));
    return overall ? [{ studentId, level: overall, expectationLevels }] : [];
  }
  const results = states.flatMap(resultsOf);

  const entered = { marks, ratings, results };
  const latest = useRef(entered);
  useLayoutEffect(() => {
    latest.current = entered;
  });
  const halfSavedId = useRef<string>(undefined);

  return {
    subjects,
    subject,
    setSelectedSubjectId(id: string) {
      if (id === selectedSubjectId) return;
      chooseSubject(id);
      setScope(WHOLE_SUBJECT);
      setAssessmentMode("simple");
    },
    scope,
    availableChapters,
    availableTopics,
    activityKind,
    toggleChapter: (chapter: number) =>
      setScope((now) => ({ ...now, chapters: toggled(now.chapters, chapter), topicIds: [] })),
    toggleTopic: (id: string) => setScope((now) => ({ ...now, topicIds: toggled(now.topicIds, id) })),
    toggleExtraType: (type: ExtraType) =>
      setScope((now) => ({ ...now, extraTypes: toggled(now.extraTypes, type) })),
    toggleActivity: (activity: string) =>
      setScope((now) => ({ ...now, activities: toggled(now.activities, activity) })),
    setPages: (pages: Pick<ExamScope, "pageFrom" | "pageTo">) => setScope((now) => ({ ...now, ...pages })),
    date,
    setDate,
    students,
    states,
    setLevel,
    setScore,
    scale,
    assessmentMode,
    setAssessmentMode,
    isTableMode,
    table,
    ratings,
    setExpectationLevel,
    completedStudentIds,
    isLoading: isLoading || !isOfferKnown,
    loadError: classError,
    lessonsError: lessons.error ?? tableRead.error,
    /** Not while the table still belongs to an earlier choice of chapters. */
    canSave: subject !== undefined && !(isTableMode && tableRead.isLoading),
    isSaving,
    saveError,
    markedCount: results.length,
    async save() {
      if (!subject || results.length === 0) return;
      const fields = {
        subjectId: subject.id,
        date,
        ...examScopeFields(scope, availableTopics),
        ...(isTableMode && { objectives: ratedObjectives(expectations) }),
      };
      await run(async () => {
        const classroomId = await requireActiveClassroomId();
        let stored: typeof entered;
        // A mark given while the exam is being stored belongs to it, too.
        do {
          stored = latest.current;
          halfSavedId.current = await saveExam(
            { classroomId, ...fields },
            stored.results,
            halfSavedId.current,
          );
        } while (latest.current.marks !== stored.marks || latest.current.ratings !== stored.ratings);
        flushSync(() => setSavedExamId(halfSavedId.current));
        halfSavedId.current = undefined;
      }, "خطا در ذخیره");
    },
    savedExamId,
    newExam() {
      setSavedExamId(undefined);
      clear();
      setRatings(NOBODY);
      setDate("");
    },
  };
}
