import { useEffect, useSyncExternalStore } from "react";
import { onPageHidden } from "@/platform/visibility";
import { useLiveQuery } from "@/shell/use-live-query";
import { repositories } from "@/store/repositories/repositories";
import {
  type AnalysisDraftKey,
  type AnalysisDraftState,
  AnalysisDraftStore,
  type AnalysisStorage,
  CLOSED_DRAFT,
  isSameDraft,
} from "./analysis-draft-store";

const analysisOf = (studentId = "", monthKey = "") =>
  repositories.aiResult.getLatestByStudentAndMonth(studentId, monthKey);

const monthlyAnalysisStorage: AnalysisStorage = {
  load: ({ studentId, monthKey }) => analysisOf(studentId, monthKey),
  save: ({ classroomId, studentId, monthKey }, content, typedAt) =>
    repositories.aiResult.create(
      { classroomId, studentId, type: "monthly_summary", content, monthKey },
      typedAt,
    ),
};

/** One for all pages: a text that is still being written or saved outlives the page that it was asked on. */
export const analysisDraftStore = new AnalysisDraftStore(monthlyAnalysisStorage);

/** Opens the student's analysis of a month for as long as the screen shows it. */
export function useAnalysisDraft(key: AnalysisDraftKey | undefined): AnalysisDraftState {
  const { studentId, classroomId, monthKey } = key ?? {};
  useEffect(() => {
    if (!studentId || !classroomId || !monthKey) return;
    void analysisDraftStore.open({ studentId, classroomId, monthKey });
    return () => void analysisDraftStore.open(undefined);
  }, [studentId, classroomId, monthKey]);

  useEffect(() => {
    const flush = () => analysisDraftStore.flush();
    const stopListening = onPageHidden(flush);
    window.addEventListener("pagehide", flush);
    return () => {
      stopListening();
      window.removeEventListener("pagehide", flush);
    };
  }, []);

  const state = useSyncExternalStore(analysisDraftStore.subscribe, analysisDraftStore.getSnapshot);
  const { data: stored } = useLiveQuery(analysisOf, [studentId, monthKey]);
  useEffect(() => {
    // What came while she was writing, or while the month was opened, is looked at again afterwards.
    if (stored && state.status !== "loading") analysisDraftStore.renew(stored);
  }, [stored, state.status]);
  return isSameDraft(state.key, key) ? state : { ...CLOSED_DRAFT, status: "loading" };
}
