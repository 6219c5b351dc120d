import { createLiveQueryStore } from "@/store/core/live-query-store";
import { loadTeacherWeekData, type TeacherWeekData } from "@/timetable/model/teacher-week-data";

export const TEACHER_WEEK_ERROR = "خطا در بارگذاری برنامه‌ی همه‌ی کلاس‌ها";

export const teacherWeekStore = createLiveQueryStore<{ data: TeacherWeekData | null }>({
  fetch: async () => ({ data: await loadTeacherWeekData() }),
  fallback: { data: null },
  fingerprint: JSON.stringify,
  errorMessage: TEACHER_WEEK_ERROR,
});
