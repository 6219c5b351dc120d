import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { useLiveStore } from "@/shell/use-live-store";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import { type BehaviorReportRow, getBehaviorReport } from "./behavior-report";

interface BehaviorReport {
  items: readonly BehaviorReportRow[];
  isLoading: boolean;
  error: string | null;
}

const behaviorReportStore = createLiveQueryStore<readonly BehaviorReportRow[]>({
  async fetch() {
    const id = await getActiveClassroomId();
    return id ? getBehaviorReport(id) : [];
  },
  fallback: [],
  fingerprint: JSON.stringify,
  errorMessage: "خطا در بارگذاری گزارش رفتاری",
});

/** The active classroom's students, most negative points first. */
export function useBehaviorReport(): BehaviorReport {
  const { data: items, isLoading, error } = useLiveStore(behaviorReportStore);
  return { items, isLoading, error };
}
