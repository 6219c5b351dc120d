import type { LessonContent } from "@/store/core/records";

type Ownership = Pick<LessonContent, "source" | "editsByTeacher" | "originalSnapshot">;

/** No installed content ever changes such a topic. */
export function isTeacherOwned({ source, editsByTeacher }: Ownership): boolean {
  return source === "local" || editsByTeacher === true;
}

/** Made by the teacher, not an official topic that she has edited: only these may she delete. */
export function isAppCreated({ source, originalSnapshot }: Ownership): boolean {
  return source === "local" && !originalSnapshot;
}
