import type { LessonContent } from "@/store/core/records";
import { pickSessionContent } from "@/store/rules/lesson-sequence";

/** The topic as it was before the teacher edited it. What the snapshot lacks becomes null. */
export function revertedToOriginal<Topic extends LessonContent>(topic: Topic): Topic {
  const original = pickSessionContent(topic.originalSnapshot ?? {});
  const reverted = { ...topic, ...original, editsByTeacher: false };
  delete reverted.originalSnapshot;
  return reverted;
}
