import { requireActiveClassroom } from "@/shell/classroom/active-classroom";
import { errorSentence } from "@/shell/error-sentence";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import type { Subject } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { subjectsForClassroom } from "@/store/rules/subject-filters";

/** The subjects that the teacher has in the active classroom. */
export const classroomSubjectsStore = createLiveQueryStore<readonly Subject[]>({
  async fetch() {
    const classroom = await requireActiveClassroom();
    return subjectsForClassroom(await repositories.subject.getByGrade(classroom.grade), classroom);
  },
  fallback: [],
  fingerprint: (subjects) =>
    JSON.stringify(
      subjects.map(({ id, name, sortOrder, color, icon }) => [id, name, sortOrder, color, icon]),
    ),
  errorMessage: (error) => errorSentence(error, "خطا در بارگذاری"),
});
