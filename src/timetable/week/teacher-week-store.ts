import { useEffect, useRef } from "react";
import { useLiveStore } from "@/shell/use-live-store";
import { useToday } from "@/shell/use-today";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import { loadTeacherWeekData, type TeacherWeekData } from "@/timetable/model/teacher-week-data";

export const TEACHER_WEEK_ERROR = "خطا در بارگذاری برنامه‌ی همه‌ی کلاس‌ها";

export const teacherWeekStore = createLiveQueryStore<{ data: TeacherWeekData | null }>({
  fetch: async () => ({ data: await loadTeacherWeekData() }),
  fallback: { data: null },
  fingerprint: JSON.stringify,
  errorMessage: TEACHER_WEEK_ERROR,
});

/** The week of all current classrooms. On a page left open over night it becomes that of the new day. */
export function useTeacherWeek() {
  const today = useToday();
  const shownDay = useRef(today);
  useEffect(() => {
    if (shownDay.current === today) return;
    shownDay.current = today;
    void teacherWeekStore.refresh();
  }, [today]);
  return useLiveStore(teacherWeekStore);
}
