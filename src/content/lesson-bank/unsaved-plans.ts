import {
  draftFromContent,
  type LessonPlanDraft,
  mergeDraft,
  planText,
} from "@/content/model/lesson-plan-draft";
import { isTeacherOwned } from "@/content/model/topic-ownership";
import { browserStorage } from "@/platform/storage";
import { unsavedCopies } from "@/platform/unsaved-copies";
import { now } from "@/store/core/ids";
import type { LessonContent } from "@/store/core/records";
import { isRecord } from "@/store/rules/untrusted";

const nameOf = (contentId: string) => `dorvik-plan-draft:${contentId}`;

/** This tab's copies, by topic. Another tab may be writing in the same plan. */
const ownCopies = new Map<string, { key: string; at: string; draft: LessonPlanDraft }>();

/** Plans that she is writing, until they are stored: the page may end at any moment. */
export const unsavedPlans = {
  /** `topic` is what she began with. */
  keep(topic: LessonContent, draft: LessonPlanDraft): void {
    unsavedPlans.forget(topic.id);
    const earlier = ownCopies.get(topic.id);
    // It is kept once more as the page ends, and is no newer for that.
    const at = earlier?.draft === draft ? earlier.at : now();
    const copy = { at, draft, began: planText(draftFromContent(topic)) };
    ownCopies.set(topic.id, { key: unsavedCopies.keep(nameOf(topic.id), copy), at, draft });
  },

  forget(contentId: string): void {
    const own = ownCopies.get(contentId);
    if (own) browserStorage.remove(own.key);
  },

  /** What is taken is kept by the form again. */
  take(topic: LessonContent): LessonPlanDraft | undefined {
    const stored = draftFromContent(topic);
    for (const key of unsavedCopies.keysOf(nameOf(topic.id))) {
      const copy = browserStorage.readJson(key);
      browserStorage.remove(key);
      if (!isRecord(copy) || !isRecord(copy.draft) || typeof copy.began !== "string") continue;
      const draft = draftFromContent(copy.draft);
      if (copy.began === planText(stored)) return draft;

      // The topic has changed since. What was changed on both sides is as she wrote it last.
      const began = draftFromContent(JSON.parse(copy.began));
      const isLatest = !isTeacherOwned(topic) || String(copy.at) > topic.updatedAt;
      const merged = isLatest ? mergeDraft(draft, began, stored) : mergeDraft(stored, began, draft);
      if (planText(merged) !== planText(stored)) return merged;
    }
    return undefined;
  },
};
