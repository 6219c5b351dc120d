import { draftFromContent, type LessonPlanDraft } from "@/content/model/lesson-plan-draft";
import { browserStorage } from "@/platform/storage";
import { isRecord } from "@/store/rules/untrusted";

const keyOf = (contentId: string) => `dorvik-plan-draft:${contentId}`;

/** Plans that she was writing when the page went out of sight: a phone may end it there and then. */
export const unsavedPlans = {
  keep(contentId: string, draft: LessonPlanDraft): void {
    browserStorage.writeJson(keyOf(contentId), draft);
  },

  forget(contentId: string): void {
    browserStorage.remove(keyOf(contentId));
  },

  /** What is taken is kept by the form again. */
  take(contentId: string): LessonPlanDraft | undefined {
    const copy = browserStorage.readJson(keyOf(contentId));
    unsavedPlans.forget(contentId);
    return isRecord(copy) ? draftFromContent(copy) : undefined;
  },
};
