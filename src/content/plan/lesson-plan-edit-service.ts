import {
  blankDraft,
  draftFromContent,
  type LessonPlanDraft,
  mergeDraft,
  normalizeDraft,
} from "@/content/model/lesson-plan-draft";
import { revertedToOriginal } from "@/content/model/reverted-to-original";
import { isAppCreated, isTeacherOwned } from "@/content/model/topic-ownership";
import { validateDraft } from "@/content/model/validate-draft";
import { forgetSectionVersionNotified } from "@/content/packages/content-marks";
import { outdatePackage } from "@/content/packages/installed-packages";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import { now } from "@/store/core/ids";
import type { LessonContent } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { repositories } from "@/store/repositories/repositories";
import { lessonOrderKey, pickSessionContent } from "@/store/rules/lesson-sequence";

/** Whether the teacher may delete a topic, and why not. */
export interface DeleteVerdict {
  ok: boolean;
  reason?: string;
}

/** What became of the teacher's edits: back to the official text, deleted, or left as her own topics. */
export interface SectionDiscardResult {
  reverted: number;
  removed: number;
  kept: number;
}

const OFFICIAL =
  "این مبحث از محتوای رسمی آمده و حذف نمی‌شود. اگر تدریسش نمی‌کنی، از «تدریس نمی‌شود» استفاده کن.";
const TAUGHT = "این مبحث تدریس شده و در تاریخچه‌ی تدریس ثبت است؛ حذفش تاریخچه را خراب می‌کند.";
const IN_EXAM = "این مبحث در یک آزمون استفاده شده؛ حذفش ارجاع آزمون را یتیم می‌کند.";
const IN_USE = "این مبحث تدریس شده یا در آزمونی استفاده شده؛ حذفش تاریخچه را خراب می‌کند.";

const { lessonContent } = repositories;

/** The one writer of what the teacher changes in her lesson plans. Every refusal is a sentence for her. */
export const lessonPlanEditService = {
  isLocallyEdited: isTeacherOwned,
  isAppCreated,

  /** Whether an official version is kept beside hers. */
  canRevert: ({ originalSnapshot }: LessonContent): boolean => Boolean(originalSnapshot),

  /** When she changed the topic last, or null for an official one. */
  editedAtLabel: ({ editsByTeacher, updatedAt }: LessonContent): string | null =>
    editsByTeacher ? updatedAt || now() : null,

  /** Writes the fields as they are given. From the first edit on the official version is kept beside hers. */
  edit(id: string, fields: Partial<LessonContent>): Promise<LessonContent> {
    return db.transaction("rw", db.lessonContent, async () => {
      const topic = await requireTopic(id);
      return lessonContent.update({
        ...fields,
        ...(!isTeacherOwned(topic) && { source: "local", originalSnapshot: pickSessionContent(topic) }),
        id,
        editsByTeacher: true,
        isPlanAvailable: true,
      });
    });
  },

  /** Given what the form `opened` with, it stores only what has been changed there since. */
  saveDraft(id: string, draft: LessonPlanDraft, opened?: LessonPlanDraft): Promise<LessonContent> {
    return db.transaction("rw", db.lessonContent, async () => {
      const stored = draftFromContent(await requireTopic(id));
      const cleaned = normalizeDraft(opened ? mergeDraft(draft, opened, stored) : draft);
      const [error] = validateDraft(cleaned).errors;
      if (error) throw new TeacherError(error.message);
      return lessonPlanEditService.edit(id, cleaned);
    });
  },

  /** The place that she gave the topic stays hers. */
  async revertToOriginal(id: string): Promise<LessonContent> {
    const topic = await db.transaction("rw", db.lessonContent, db.contentPackages, async () => {
      const edited = await requireTopic(id);
      if (!edited.originalSnapshot) {
        throw new TeacherError("این مبحث نسخه‌ی اصلی ندارد — در خود برنامه ساخته شده است");
      }
      const reverted = revertedToOriginal(edited);
      // Its section may have been installed since, without the official plan of what was hers.
      if (reverted.source === "index") await outdatePackage(db.contentPackages, reverted);
      return lessonContent.update({ ...reverted, originalSnapshot: undefined });
    });
    if (topic.source === "index") forgetSectionVersionNotified(topic.grade, topic.section);
    return topic;
  },

  async canDelete(topic: LessonContent): Promise<DeleteVerdict> {
    if (!isAppCreated(topic)) return refusal(OFFICIAL);
    if ((await taughtAmong([topic])).has(topic.id)) return refusal(TAUGHT);
    if ((await examinedTopics()).has(topic.id)) return refusal(IN_EXAM);
    return { ok: true };
  },

  /** `canDelete` for a whole list, in two reads. */
  async deleteVerdicts(topics: readonly LessonContent[]): Promise<Map<string, DeleteVerdict>> {
    const own = topics.filter(isAppCreated);
    const used = own.length ? new Set([...(await taughtAmong(own)), ...(await examinedTopics())]) : new Set();
    return new Map(
      topics.map((topic) => {
        if (!isAppCreated(topic)) return [topic.id, refusal(OFFICIAL)];
        return [topic.id, used.has(topic.id) ? refusal(IN_USE) : { ok: true }];
      }),
    );
  },

  removeSession(id: string): Promise<void> {
    return db.transaction("rw", db.lessonContent, db.lessonRecords, db.exams, async () => {
      const { reason } = await lessonPlanEditService.canDelete(await requireTopic(id));
      if (reason) throw new TeacherError(reason);
      await lessonContent.softDelete(id);
    });
  },

  /** A new topic of hers, to be taught right after the given one. */
  insertSessionAfter(id: string): Promise<LessonContent> {
    return db.transaction("rw", db.lessonContent, async () => {
      const base = await lessonContent.getById(id);
      if (!base) throw new TeacherError("مبحث مبنا یافت نشد");
      const order = await freeOrderAfter(base);
      return lessonContent.create({
        ...blankDraft(draftFromContent(base)),
        topic: "مبحث تازه",
        grade: base.grade,
        subjectId: base.subjectId,
        planOrder: order,
        teacherPlanOrder: order,
      });
    });
  },

  async reorderSessions(ids: readonly string[]): Promise<void> {
    await lessonContent.setTeacherPlanOrders(new Map(ids.map((id, place) => [id, place])));
  },

  /** The topics of the same grade and subject as they are taught, each with a place. */
  async orderedSiblings({ grade, subjectId }: LessonContent): Promise<LessonContent[]> {
    const siblings = await lessonContent.getByGradeSubject(grade, subjectId);
    if (siblings.every((sibling) => lessonOrderKey(sibling) !== undefined)) return siblings;
    await lessonPlanEditService.reorderSessions(siblings.map((sibling) => sibling.id));
    return lessonContent.getByGradeSubject(grade, subjectId);
  },

  /** Makes room for a new package of the section, which brings the topics named in `packageTopics`. */
  discardSectionEdits(
    grade: number,
    section: number,
    packageTopics: ReadonlySet<string>,
  ): Promise<SectionDiscardResult> {
    return db.transaction("rw", db.lessonContent, db.contentPackages, async () => {
      const counts = { reverted: 0, removed: 0, kept: 0 };
      for (const topic of await lessonContent.getByGrade(grade)) {
        if (topic.section !== section || !topic.editsByTeacher) continue;
        const { id, originalSnapshot } = topic;
        if (!originalSnapshot) {
          counts.kept++;
        } else if (
          packageTopics.has(id) ||
          originalSnapshot.source === "index" ||
          (originalSnapshot.section ?? section) !== section
        ) {
          // The package replaces it, it never had a plan, or she has moved it here from a section that still has it.
          await lessonPlanEditService.revertToOriginal(id);
          counts.reverted++;
        } else {
          await lessonContent.softDelete(id);
          counts.removed++;
        }
      }
      return counts;
    });
  },
};

async function requireTopic(id: string): Promise<LessonContent> {
  const topic = await lessonContent.getById(id);
  if (!topic) throw new TeacherError("محتوای درس یافت نشد");
  return topic;
}

function refusal(reason: string): DeleteVerdict {
  return { ok: false, reason };
}

async function taughtAmong(topics: readonly LessonContent[]): Promise<Set<string>> {
  const records = await repositories.lessonRecord.getByTopics(topics.map(({ id }) => id));
  return new Set(records.flatMap(({ lessonContentIds }) => lessonContentIds));
}

async function examinedTopics(): Promise<Set<string>> {
  const classroomId = await getActiveClassroomId();
  const exams = classroomId ? await repositories.exam.getByClassroom(classroomId) : [];
  return new Set(exams.flatMap(({ lessonContentIds = [] }) => lessonContentIds));
}

async function freeOrderAfter(base: LessonContent): Promise<number> {
  const siblings = await lessonPlanEditService.orderedSiblings(base);
  const place = siblings.findIndex(({ id }) => id === base.id);
  const [order = 0, next] = siblings.slice(place, place + 2).map(lessonOrderKey);
  if (next === undefined) return order + 1;
  const middle = (order + next) / 2;
  if (order < middle && middle < next) return middle;
  // A topic published since can have the place of one that she has moved: nothing fits between the two.
  await lessonPlanEditService.reorderSessions(siblings.map(({ id }) => id));
  return place + 0.5;
}
