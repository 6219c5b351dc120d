import { useEffect, useSyncExternalStore } from "react";
import { onPageHidden } from "@/platform/visibility";
import { repositories } from "@/store/repositories/repositories";
import {
  type AnalysisDraftKey,
  type AnalysisDraftState,
  AnalysisDraftStore,
  type AnalysisStorage,
  CLOSED_DRAFT,
  isSameDraft,
} from "./analysis-draft-store";

const monthlyAnalysisStorage: AnalysisStorage = {
  load: ({ studentId, monthKey }) => repositories.aiResult.getLatestByStudentAndMonth(studentId, monthKey),
  save: ({ classroomId, studentId, monthKey }, content) =>
    repositories.aiResult.create({ classroomId, studentId, type: "monthly_summary", content, monthKey }),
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
  return isSameDraft(state.key, key) ? state : { ...CLOSED_DRAFT, status: "loading" };
}
