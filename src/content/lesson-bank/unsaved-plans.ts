import { draftFromContent, type LessonPlanDraft, planText } from "@/content/model/lesson-plan-draft";
import { browserStorage } from "@/platform/storage";
import type { LessonContent } from "@/store/core/records";
import { isRecord } from "@/store/rules/untrusted";

const keyOf = (contentId: string) => `dorvik-plan-draft:${contentId}`;

/** Plans that she was writing when the page went out of sight, where a phone may end it, or when she left it. */
export const unsavedPlans = {
  /** `topic` is what she began with. */
  keep(topic: LessonContent, draft: LessonPlanDraft): void {
    browserStorage.writeJson(keyOf(topic.id), { draft, began: planText(draftFromContent(topic)) });
  },

  forget(contentId: string): void {
    browserStorage.remove(keyOf(contentId));
  },

  /** What is taken is kept by the form again. Over a newer plan it would take that one back. */
  take(topic: LessonContent): LessonPlanDraft | undefined {
    const copy = browserStorage.readJson(keyOf(topic.id));
    unsavedPlans.forget(topic.id);
    if (!isRecord(copy) || !isRecord(copy.draft)) return undefined;
    return copy.began === planText(draftFromContent(topic)) ? draftFromContent(copy.draft) : undefined;
  },
};
