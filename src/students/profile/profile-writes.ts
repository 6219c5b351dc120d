import { behaviorService } from "@/roster/behavior-service";
import { studentService } from "@/roster/student-service";
import { useWrite } from "@/shell/use-write";
import type { PerformanceLevel } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import type { StudentNoteValues } from "@/students/notes/add-note-form";
import type { AssessmentRef } from "./timeline-events";

export interface ResultChange {
  level: PerformanceLevel;
  score?: number;
}

/*
 * What the profile writes. Each write gives true once it is stored, and belongs to the student it was asked for, whoever
 * is shown when it ends. `error` tells why the last one failed: each place that shows it has a hook of its own.
 */

export function useBehaviorPoints(studentId: string) {
  const { isBusy, error, run } = useWrite();
  return {
    isSubmitting: isBusy,
    error,
    addPositive: (reason?: string) =>
      run(
        () => behaviorService.addPositivePoint(studentId, reason),
        () => "خطا در ثبت امتیاز مثبت",
      ),
    addNegative: (reason?: string) =>
      run(
        () => behaviorService.addNegativePoint(studentId, reason),
        () => "خطا در ثبت امتیاز منفی",
      ),
  };
}

export function useStudentNotes(studentId: string) {
  const { isBusy, error, run } = useWrite();
  return {
    isSubmitting: isBusy,
    error,
    addNote: ({ content, title, forPrincipal }: StudentNoteValues) =>
      run(
        () => behaviorService.addNote(studentId, content, title, forPrincipal),
        () => "خطا در ثبت یادداشت",
      ),
    updateNote: (noteId: string, content: string | undefined) =>
      run(
        () => behaviorService.updateNote(noteId, content),
        () => "خطا در ویرایش یادداشت",
      ),
    deleteNote: (noteId: string) =>
      run(
        () => behaviorService.deleteNote(noteId),
        () => "خطا در حذف یادداشت",
      ),
    setForPrincipal: (noteId: string, flag: boolean) =>
      run(
        () => behaviorService.setForPrincipal(noteId, flag),
        () => "خطا در تغییر برچسب یادداشت",
      ),
  };
}

export function useResultEdits() {
  const { isBusy, error, run } = useWrite();
  return {
    isSubmitting: isBusy,
    error,
    update: ({ kind, id }: AssessmentRef, { level, score }: ResultChange) => {
      const change = score === undefined ? { id } : { id, score };
      return run(
        () =>
          kind === "question"
            ? repositories.classroomQuestion.update({ ...change, performanceLevel: level })
            : repositories.examResult.update({ ...change, level }),
        "خطا در ویرایش نتیجه",
      );
    },
    remove: ({ kind, id }: AssessmentRef) =>
      run(
        () => (kind === "question" ? repositories.classroomQuestion : repositories.examResult).delete(id),
        () => "خطا در حذف نتیجه",
      ),
  };
}

export function useDeleteStudent() {
  const { isBusy, error, run } = useWrite();
  return {
    isLoading: isBusy,
    error,
    remove: (studentId: string) =>
      run(
        () => studentService.deleteStudent(studentId),
        () => "خطا در حذف دانش‌آموز",
      ),
  };
}
