import { useState } from "react";
import { behaviorService } from "@/roster/behavior-service";
import { studentService } from "@/roster/student-service";
import { errorSentence } from "@/shell/error-sentence";
import type { PerformanceLevel } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import type { StudentNoteValues } from "@/students/notes/add-note-form";
import type { AssessmentRef } from "./timeline-events";

/** Why a write was not done, in a sentence for the teacher; undefined once it is stored. */
export type Refusal = string | undefined;

export interface ResultChange {
  level: PerformanceLevel;
  score?: number;
}

/*
 * What the profile writes. Each write belongs to the student it was asked for, whoever is shown when it ends,
 * and calls `onWritten` only after it is stored.
 */

export function useBehaviorPoints(studentId: string, onWritten: () => void) {
  const { isSubmitting, submit } = useSubmitting();
  return {
    isSubmitting,
    addPositive: (reason?: string) =>
      submit(() => behaviorService.addPositivePoint(studentId, reason), "خطا در ثبت امتیاز مثبت", onWritten),
    addNegative: (reason?: string) =>
      submit(() => behaviorService.addNegativePoint(studentId, reason), "خطا در ثبت امتیاز منفی", onWritten),
  };
}

export function useStudentNotes(studentId: string, onWritten: () => void) {
  const { isSubmitting, submit } = useSubmitting();
  return {
    isSubmitting,
    addNote: ({ content, title, forPrincipal }: StudentNoteValues) =>
      submit(
        () => behaviorService.addNote(studentId, content, title, forPrincipal),
        "خطا در ثبت یادداشت",
        onWritten,
      ),
    updateNote: (noteId: string, content: string | undefined) =>
      submit(() => behaviorService.updateNote(noteId, content), "خطا در ویرایش یادداشت", onWritten),
    deleteNote: (noteId: string) =>
      attempt(() => behaviorService.deleteNote(noteId), "خطا در حذف یادداشت", onWritten),
    setForPrincipal: (noteId: string, flag: boolean) =>
      attempt(() => behaviorService.setForPrincipal(noteId, flag), "خطا در تغییر برچسب یادداشت", onWritten),
  };
}

export function useResultEdits(onWritten: () => void) {
  const { isSubmitting, submit } = useSubmitting();
  return {
    isSubmitting,
    update: ({ kind, id }: AssessmentRef, { level, score }: ResultChange) => {
      const change = score === undefined ? { id } : { id, score };
      return submit(
        () =>
          kind === "question"
            ? repositories.classroomQuestion.update({ ...change, performanceLevel: level })
            : repositories.examResult.update({ ...change, level }),
        (error) => errorSentence(error, "خطا در ویرایش نتیجه"),
        onWritten,
      );
    },
    remove: ({ kind, id }: AssessmentRef) =>
      submit(
        () => (kind === "question" ? repositories.classroomQuestion : repositories.examResult).delete(id),
        "خطا در حذف نتیجه",
        onWritten,
      ),
  };
}

export function useDeleteStudent(onDeleted: () => void) {
  const { isSubmitting, submit } = useSubmitting();
  return {
    isLoading: isSubmitting,
    remove: (studentId: string) =>
      submit(() => studentService.deleteStudent(studentId), "خطا در حذف دانش‌آموز", onDeleted),
  };
}

type Sentence = string | ((error: unknown) => string);

async function attempt(
  write: () => Promise<unknown>,
  refusal: Sentence,
  onWritten: () => void,
): Promise<Refusal> {
  try {
    await write();
  } catch (error) {
    return typeof refusal === "string" ? refusal : refusal(error);
  }
  onWritten();
  return undefined;
}

function useSubmitting() {
  const [isSubmitting, setSubmitting] = useState(false);
  return {
    isSubmitting,
    async submit(...asked: Parameters<typeof attempt>): Promise<Refusal> {
      setSubmitting(true);
      const refusal = await attempt(...asked);
      setSubmitting(false);
      return refusal;
    },
  };
}
