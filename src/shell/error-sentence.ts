import { TeacherError } from "@/store/core/teacher-error";

/** What the teacher reads of a failed action: the sentence that a `TeacherError` has for her, else the screen's own. */
export function errorSentence(error: unknown, fallback: string): string {
  return error instanceof TeacherError ? error.message : fallback;
}
