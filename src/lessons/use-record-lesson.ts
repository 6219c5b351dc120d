import { useCallback } from "react";
import { useWrite } from "@/shell/use-write";
import { type RecordLessonInput, teachingService } from "./teaching-service";

const NOT_TAKEN_BACK = "خطا در لغو ثبت تدریس";

/** Records a lesson, or takes back the last one of today. Screens with several lessons take one for each: none waits for another. */
export function useRecordLesson() {
  const { isBusy, error = null, run } = useWrite();

  const recordLesson = useCallback(
    (input: RecordLessonInput, onDone?: () => void): Promise<boolean> =>
      run(async () => {
        await teachingService.recordLesson(input);
        onDone?.();
      }, "خطا در ثبت تدریس"),
    [run],
  );

  const undoRecord = useCallback(
    (classroomId: string, subjectId: string, onDone?: () => void): Promise<boolean> =>
      run(
        async () => {
          await teachingService.undoLastRecord(classroomId, subjectId);
          onDone?.();
        },
        () => NOT_TAKEN_BACK,
      ),
    [run],
  );

  return { recordLesson, undoRecord, isSubmitting: isBusy, error };
}
