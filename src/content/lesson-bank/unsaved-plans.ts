import { draftFromContent, type LessonPlanDraft, planText } from "@/content/model/lesson-plan-draft";
import { browserStorage } from "@/platform/storage";
import { unsavedCopies } from "@/platform/unsaved-copies";
import { now } from "@/store/core/ids";
import type { LessonContent } from "@/store/core/records";
import { isRecord } from "@/store/rules/untrusted";

const nameOf = (contentId: string) => `dorvik-plan-draft:${contentId}`;

/** The keys of this tab's copies, by topic. Another tab may be writing in the same plan. */
const ownKeys = new Map<string, string>();

/** Plans that she was writing when the page went out of sight, where a phone may end it, or when she left it. */
export const unsavedPlans = {
  /** `topic` is what she began with. */
  keep(topic: LessonContent, draft: LessonPlanDraft): void {
    unsavedPlans.forget(topic.id);
    const copy = { at: now(), draft, began: planText(draftFromContent(topic)) };
    ownKeys.set(topic.id, unsavedCopies.keep(nameOf(topic.id), copy));
  },

  forget(contentId: string): void {
    const key = ownKeys.get(contentId);
    if (key) browserStorage.remove(key);
  },

  /** What is taken is kept by the form again. Over a newer plan it would take that one back. */
  take(topic: LessonContent): LessonPlanDraft | undefined {
    const began = planText(draftFromContent(topic));
    for (const key of unsavedCopies.keysOf(nameOf(topic.id))) {
      const copy = browserStorage.readJson(key);
      browserStorage.remove(key);
      if (isRecord(copy) && isRecord(copy.draft) && copy.began === began) return draftFromContent(copy.draft);
    }
    return undefined;
  },
};
