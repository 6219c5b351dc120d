import type { LessonContent } from "@/store/core/records";
import { pickSessionContent } from "@/store/rules/lesson-sequence";

/** The topic as it was before the teacher edited it. What the snapshot lacks becomes null; a line of the syllabus has no plan. */
export function revertedToOriginal<Topic extends LessonContent>(topic: Topic): Topic {
  const original = pickSessionContent(topic.originalSnapshot ?? {});
  const isPlanAvailable = topic.isPlanAvailable && original.source !== "index";
  const reverted = { ...topic, ...original, isPlanAvailable, editsByTeacher: false };
  delete reverted.originalSnapshot;
  return reverted;
}
