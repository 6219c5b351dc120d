import { useCallback } from "react";
import { useWrite } from "@/shell/use-write";
import { type RecordLessonInput, teachingService } from "./teaching-service";

/** Records a lesson or takes today's last one back. `onDone` runs only once that is stored; the answer tells whether it is. */
export function useRecordLesson() {
  const { isBusy, error = null, run } = useWrite();

  const recordLesson = useCallback(
    (input: RecordLessonInput, onDone?: () => void) =>
      run(async () => {
        await teachingService.recordLesson(input);
        onDone?.();
      }, "خطا در ثبت تدریس"),
    [run],
  );

  const undoRecord = useCallback(
    (classroomId: string, subjectId: string, onDone?: () => void) =>
      run(async () => {
        await teachingService.undoLastRecord(classroomId, subjectId);
        onDone?.();
      }, "خطا در لغو ثبت تدریس"),
    [run],
  );

  return { recordLesson, undoRecord, isSubmitting: isBusy, error };
}
