import { requireActiveClassroomId } from "@/shell/classroom/active-classroom";
import { errorSentence } from "@/shell/error-sentence";
import { useLiveStore } from "@/shell/use-live-store";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import type { Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { classroomSubjectsStore } from "./classroom-subjects-store";
import { useGradingScale } from "./use-grading-scale";

const activeStudentsStore = createLiveQueryStore<readonly Student[]>({
  async fetch() {
    const students = await repositories.student.getByClassroomId(await requireActiveClassroomId());
    return students.filter((student) => student.isActive);
  },
  fallback: [],
  fingerprint: (students) => JSON.stringify(students.map(({ id, version }) => [id, version])),
  errorMessage: (error) => errorSentence(error, "خطا در بارگذاری"),
});

/** What every assessment of the active classroom needs: its subjects, its active students in the order of names, and how they are marked. */
export function useAssessedClass() {
  const subjects = useLiveStore(classroomSubjectsStore);
  const students = useLiveStore(activeStudentsStore);
  const { scale, isLoading } = useGradingScale();
  return {
    subjects: subjects.data,
    students: students.data,
    scale,
    isLoading: subjects.isLoading || students.isLoading || isLoading,
    error: subjects.error ?? students.error,
  };
}
