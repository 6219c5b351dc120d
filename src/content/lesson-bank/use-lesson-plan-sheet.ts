import { useCallback, useEffect, useEffectEvent, useState } from "react";
import { create } from "zustand";
import { draftFromContent, type LessonPlanDraft, planText } from "@/content/model/lesson-plan-draft";
import { moveAt } from "@/content/plan/form/list-changes";
import { type DeleteVerdict, lessonPlanEditService } from "@/content/plan/lesson-plan-edit-service";
import { onPageHidden } from "@/platform/visibility";
import { errorSentence } from "@/shell/error-sentence";
import { useWrite } from "@/shell/use-write";
import type { LessonContent } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { repositories } from "@/store/repositories/repositories";
import { unsavedPlans } from "./unsaved-plans";

const MAX_STEPS = 20;
/** So long after the last letter the browser keeps what she has written. */
const PAUSE_MS = 500;

interface TopicSiblings {
  /** Of the same grade and subject, as they are taught. */
  siblings: readonly LessonContent[];
  verdicts: ReadonlyMap<string, DeleteVerdict>;
}

/** What was stored before the last changes of the topic, the newest last. */
interface History {
  undo: readonly LessonPlanDraft[];
  redo: readonly LessonPlanDraft[];
}

interface Writing {
  /** The changed plan of the current topic, while she writes. */
  draft: LessonPlanDraft | undefined;
}

const NO_TOPICS: TopicSiblings = { siblings: [], verdicts: new Map() };
const NO_HISTORY: History = { undo: [], redo: [] };

/** Reading and changing the topics of a subject, one at a time, from the opening of the sheet to its end. */
export function useLessonPlanSheet(contentId: string, startInEditMode: boolean) {
  const [topics, setTopics] = useState<TopicSiblings>();
  const [currentId, setCurrentId] = useState<string | undefined>(contentId);
  // In a store of its own, so that a letter draws the form again and not the whole sheet.
  const [useWriting] = useState(() => create<Writing>(() => ({ draft: undefined })));
  const isEditing = useWriting(({ draft }) => draft !== undefined);
  const [history, setHistory] = useState(NO_HISTORY);
  const [error, setError] = useState<string>();
  const { isBusy, run } = useWrite();

  const { siblings, verdicts } = topics ?? NO_TOPICS;
  const index = siblings.findIndex(({ id }) => id === currentId);
  const current = siblings[index];

  const setDraft = (draft: LessonPlanDraft | undefined) => useWriting.setState({ draft });
  const patch = useCallback(
    (fields: Partial<LessonPlanDraft>) =>
      useWriting.setState(({ draft }) => ({ draft: draft && { ...draft, ...fields } })),
    [useWriting],
  );

  const openFirst = useEffectEvent(async () => {
    const topic = await load(contentId);
    const unsaved = topic && unsavedPlans.take(topic);
    if (topic && (startInEditMode || unsaved)) setDraft(unsaved ?? draftFromContent(topic));
  });
  useEffect(() => void openFirst(), []);

  const keepUnsaved = useEffectEvent(() => {
    const { draft } = useWriting.getState();
    if (!current) return;
    if (draft && isChanged(draft, current)) unsavedPlans.keep(current, draft);
    else unsavedPlans.forget(current.id);
  });
  useEffect(() => {
    let pause: ReturnType<typeof setTimeout> | undefined;
    const stops = [
      onPageHidden(() => keepUnsaved()),
      useWriting.subscribe(({ draft }) => {
        clearTimeout(pause);
        if (draft) pause = setTimeout(() => keepUnsaved(), PAUSE_MS);
        else keepUnsaved();
      }),
    ];
    return () => {
      clearTimeout(pause);
      for (const stop of stops) stop();
      // The browser's back button asks nothing.
      keepUnsaved();
    };
  }, [useWriting]);

  /** Shows what is stored now. After a failure the earlier list stays. */
  async function load(id: string): Promise<LessonContent | undefined> {
    try {
      const loaded = await loadTopicSiblings(id);
      setTopics(loaded);
      return loaded.siblings.find((topic) => topic.id === id);
    } catch (failure) {
      setError(errorSentence(failure, "خطا در بارگذاری"));
      return undefined;
    }
  }

  function show(id: string | undefined): void {
    setCurrentId(id);
    setDraft(undefined);
    setHistory(NO_HISTORY);
  }

  /** Does something with the current topic, unless something is being done already. */
  function change(action: (topic: LessonContent) => Promise<unknown>, fallback: string): Promise<boolean> {
    if (!current) return Promise.resolve(false);
    return run(
      () => action(current),
      (failure) => {
        const sentence = errorSentence(failure, fallback);
        setError(sentence);
        return sentence;
      },
    );
  }

  function showStored(stored: LessonContent): void {
    setTopics({ verdicts, siblings: siblings.map((topic) => (topic.id === stored.id ? stored : topic)) });
    setDraft(undefined);
  }

  /** Stores what differs from the topic as it is shown. Returns what was stored before. */
  async function save(topic: LessonContent, draft: LessonPlanDraft): Promise<LessonContent> {
    const before = (await repositories.lessonContent.getById(topic.id)) ?? topic;
    showStored(await lessonPlanEditService.saveDraft(topic.id, draft, draftFromContent(topic)));
    return before;
  }

  /** Goes one step back or forth. It writes like every save, so the topic stays the teacher's own. */
  function step(from: keyof History, to: keyof History): Promise<boolean> {
    const goal = history[from].at(-1);
    if (!goal) return Promise.resolve(false);
    return change(async (topic) => {
      const before = await save(topic, goal);
      const taken = history[from].slice(0, -1);
      setHistory({ ...history, [from]: taken, [to]: withStep(history[to], before) });
    }, "انجام نشد");
  }

  return {
    siblings,
    current,
    index,
    isLoading: !topics && !error,
    isSaving: isBusy,
    error,
    isEditing,
    useWriting,
    canUndo: history.undo.length > 0,
    canRedo: history.redo.length > 0,
    canRevert: current !== undefined && lessonPlanEditService.canRevert(current),
    deleteVerdict: current && verdicts.get(current.id),

    /** Like `startEdit` it does nothing while something is being stored, for that still belongs to the current topic. */
    goTo(id: string): void {
      if (!isBusy) show(id);
    },
    isDirty(): boolean {
      const { draft } = useWriting.getState();
      return draft !== undefined && isChanged(draft, current);
    },
    startEdit(): void {
      if (isBusy || !current) return;
      setError(undefined);
      setDraft(unsavedPlans.take(current) ?? draftFromContent(current));
    },
    cancelEdit(): void {
      setError(undefined);
      setDraft(undefined);
    },
    patch,

    save(): Promise<boolean> {
      const { draft } = useWriting.getState();
      if (!draft) return Promise.resolve(false);
      return change(async (topic) => {
        setError(undefined);
        const before = await save(topic, draft);
        setHistory({ undo: withStep(history.undo, before), redo: [] });
      }, "ذخیره نشد");
    },
    undo: () => step("undo", "redo"),
    redo: () => step("redo", "undo"),
    revert: () =>
      change(async (topic) => {
        setError(undefined);
        showStored(await lessonPlanEditService.revertToOriginal(topic.id));
        setHistory(NO_HISTORY);
      }, "بازگشت انجام نشد"),
    addAfterCurrent: () =>
      change(async (topic) => {
        setError(undefined);
        const created = await load((await lessonPlanEditService.insertSessionAfter(topic.id)).id);
        if (!created) return;
        show(created.id);
        setDraft(draftFromContent(created));
      }, "افزودن انجام نشد"),
    moveCurrent: (direction: -1 | 1) =>
      change(async (topic) => {
        setError(undefined);
        // Another device may have moved topics since, and its order stays.
        const ids = (await loadTopicSiblings(topic.id)).siblings.map(({ id }) => id);
        await lessonPlanEditService.reorderSessions(moveAt(ids, ids.indexOf(topic.id), direction));
        await load(topic.id);
      }, "جابه‌جایی انجام نشد"),
    removeCurrent: () =>
      change(async (topic) => {
        setError(undefined);
        await lessonPlanEditService.removeSession(topic.id);
        setTopics({ verdicts, siblings: siblings.filter(({ id }) => id !== topic.id) });
        show((siblings[index + 1] ?? siblings[index - 1])?.id);
      }, "حذف انجام نشد"),
  };
}

export type PlanSheet = ReturnType<typeof useLessonPlanSheet>;

export async function loadTopicSiblings(id: string): Promise<TopicSiblings> {
  const topic = await repositories.lessonContent.getById(id);
  if (!topic) throw new TeacherError("مبحث یافت نشد");
  const siblings = await repositories.lessonContent.getByGradeSubject(topic.grade, topic.subjectId);
  return { siblings, verdicts: await lessonPlanEditService.deleteVerdicts(siblings) };
}

function withStep(steps: readonly LessonPlanDraft[], topic: LessonContent): LessonPlanDraft[] {
  return [...steps, draftFromContent(topic)].slice(-MAX_STEPS);
}

function isChanged(draft: LessonPlanDraft, topic: LessonContent | undefined): boolean {
  return planText(draft) !== planText(draftFromContent(topic ?? {}));
}
