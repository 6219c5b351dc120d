import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import { type HomeworkWithSubject, homeworkService } from "../homework-service";

interface HomeworkListData {
  items: readonly HomeworkWithSubject[];
}

/** All homework of the active classroom, in the order in which it is shown. */
export const homeworkListStore = createLiveQueryStore<HomeworkListData>({
  async fetch() {
    const classroomId = await getActiveClassroomId();
    return { items: classroomId ? await homeworkService.getHomeworkWithSubjects(classroomId) : [] };
  },
  fallback: { items: [] },
  fingerprint: ({ items }) =>
    JSON.stringify(items.map((item) => [item.id, item.updatedAt, item.subjectName, item.subjectColor])),
  errorMessage: "خطا در بارگذاری تکالیف",
});
