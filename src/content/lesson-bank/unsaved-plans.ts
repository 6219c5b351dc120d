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

/** The keys of this tab's copies, by topic. Another tab may be writing in the same plan. */
const ownKeys = new Map<string, string>();
/** When she wrote a text. It is kept again as the page ends and on the next one, and is no newer for that. */
const moments = new WeakMap<LessonPlanDraft, string>();

/** Plans that she is writing, until they are stored: the page may end at any moment. */
export const unsavedPlans = {
  /** `topic` is what she began with. */
  keep(topic: LessonContent, draft: LessonPlanDraft): void {
    unsavedPlans.forget(topic.id);
    const at = moments.get(draft) ?? now();
    moments.set(draft, at);
    const copy = { at, draft, began: planText(draftFromContent(topic)) };
    ownKeys.set(topic.id, unsavedCopies.keep(nameOf(topic.id), copy));
  },

  forget(contentId: string): void {
    const key = ownKeys.get(contentId);
    if (key) browserStorage.remove(key);
  },

  /** What is taken is kept by the form again. */
  take(topic: LessonContent): LessonPlanDraft | undefined {
    const stored = draftFromContent(topic);
    for (const key of unsavedCopies.keysOf(nameOf(topic.id))) {
      const copy = browserStorage.readJson(key);
      browserStorage.remove(key);
      if (!isRecord(copy) || !isRecord(copy.draft) || typeof copy.began !== "string") continue;
      const at = String(copy.at);
      const draft = draftFromContent(copy.draft);
      moments.set(draft, at);
      if (copy.began === planText(stored)) return draft;

      // The topic has changed since. What was changed on both sides is as she wrote it last.
      const began = draftFromContent(JSON.parse(copy.began));
      const isLatest = !isTeacherOwned(topic) || at > topic.updatedAt;
      const merged = isLatest ? mergeDraft(draft, began, stored) : mergeDraft(stored, began, draft);
      moments.set(merged, at);
      if (planText(merged) !== planText(stored)) return merged;
    }
    return undefined;
  },
};
