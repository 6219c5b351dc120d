import { requireActiveClassroomId } from "@/shell/classroom/active-classroom";
import { useWrite } from "@/shell/use-write";
import { repositories } from "@/store/repositories/repositories";
import {
  type HomeworkInput,
  type HomeworkWithSubject,
  homeworkService,
  withSubject,
} from "./homework-service";

/** Creates homework for the active classroom; a failure ends in `error` and never throws. */
export function useCreateHomework() {
  const { isBusy, error, run } = useWrite();

  async function create(
    input: HomeworkInput,
    onCreated?: (homework: HomeworkWithSubject) => void,
    lessonContentId?: string,
  ): Promise<void> {
    await run(async () => {
      const classroomId = await requireActiveClassroomId();
      // Before the write: a look-up that fails afterwards would report an error for homework that is stored.
      const subjects = await repositories.subject.getAll();
      const subject = subjects.find(({ id }) => id === input.subjectId);
      const homework = await homeworkService.createHomework(classroomId, input, lessonContentId);
      onCreated?.(withSubject(homework, subject));
    }, "خطا در ثبت تکلیف");
  }

  return { create, isSubmitting: isBusy, error };
}
