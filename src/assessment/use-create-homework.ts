import { requireActiveClassroomId } from "@/shell/classroom/active-classroom";
import { useWrite } from "@/shell/use-write";
import type { Homework } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { type HomeworkFormInput, homeworkService } from "./homework-service";

/** A homework as the lists show it. */
export interface HomeworkWithSubject extends Homework {
  subjectName: string;
  subjectColor: string;
}

/** Creates homework for the active classroom; a failure ends in `error` and never throws. */
export function useCreateHomework() {
  const { isBusy, error, run } = useWrite();

  async function create(
    input: HomeworkFormInput,
    onCreated?: (homework: HomeworkWithSubject) => void,
    lessonContentId?: string,
  ): Promise<void> {
    await run(async () => {
      const classroomId = await requireActiveClassroomId();
      // Before the write: a look-up that fails afterwards would report an error for homework that is stored.
      const subjects = await repositories.subject.getAll();
      const subject = subjects.find(({ id }) => id === input.subjectId);
      const homework = await homeworkService.createHomework(classroomId, input, lessonContentId);
      onCreated?.({
        ...homework,
        subjectName: subject?.name ?? "درس نامشخص",
        subjectColor: subject?.color ?? "#6366F1",
      });
    }, "خطا در ثبت تکلیف");
  }

  return { create, isSubmitting: isBusy, error };
}
