import { isAppCreated, isTeacherOwned } from "@/content/model/topic-ownership";
import type { LocalDatabase } from "@/store/core/db";
import { isLive, now } from "@/store/core/ids";
import type { LessonContent } from "@/store/core/records";
import { PLAN_ORDER_SCALE_MIGRATION_FLAG, TEACHER_ORDER_MIGRATION_FLAG } from "@/store/core/schema";
import { isWithdrawn, readSettingsRow } from "@/store/core/settings-row";
import { stamp } from "@/store/core/stamped-writes";
import { groupBy } from "@/store/rules/group-by";
import { compareLessonSequence, lessonOrderKey } from "@/store/rules/lesson-sequence";

/*
 * Early versions kept the teacher's order of topics in `planOrder`, and counted places in steps of their own.
 * Each of these runs once; a new installation has nothing to migrate.
 */

/** What the teacher has touched keeps its place as hers. */
export function migrateTeacherPlanOrder(
  database: LocalDatabase,
): Promise<{ ran: boolean; migrated: number }> {
  const { lessonContent, appSettings } = database;
  return database.transaction("rw", lessonContent, appSettings, async () => {
    const settings = await readSettingsRow(database);
    if (!settings || settings[TEACHER_ORDER_MIGRATION_FLAG]) return { ran: false, migrated: 0 };
    const topics = await lessonContent.toArray();
    const hers = topics.filter(
      (topic) =>
        isLive(topic) &&
        Number.isFinite(topic.planOrder) &&
        !hasTeacherOrder(topic) &&
        (isTeacherOwned(topic) || topic._dirty === 1 || typeof topic._seq === "number"),
    );
    await lessonContent.bulkPut(hers.map((topic) => ({ ...topic, teacherPlanOrder: topic.planOrder })));
    await appSettings.update(settings.id, { [TEACHER_ORDER_MIGRATION_FLAG]: now() });
    return { ran: true, migrated: hers.length };
  });
}

/** Counts the places of each subject anew from 0, the curriculum's and the teacher's. */
export function rebasePlanOrderScale(
  database: LocalDatabase,
): Promise<{ ran: boolean; groups: number; rows: number; stamped: number }> {
  const { lessonContent, appSettings } = database;
  return database.transaction("rw", lessonContent, appSettings, async () => {
    const counts = { ran: false, groups: 0, rows: 0, stamped: 0 };
    const settings = await readSettingsRow(database);
    if (!settings?.[TEACHER_ORDER_MIGRATION_FLAG] || settings[PLAN_ORDER_SCALE_MIGRATION_FLAG]) return counts;
    const topics = (await lessonContent.toArray()).filter(isLive);
    for (const group of groupBy(topics, ({ grade, subjectId }) => `${grade}|${subjectId}`).values()) {
      const changed = rebased(group).filter(([next, topic]) => !hasSamePlaces(next, topic));
      const rows = changed.map(([next, topic]) => {
        const travels = !isWithdrawn(settings) && mustTravel(next, topic);
        if (travels) counts.stamped++;
        return travels ? stamp(next, topic) : next;
      });
      await lessonContent.bulkPut(rows);
      counts.rows += rows.length;
      if (rows.length) counts.groups++;
    }
    await appSettings.update(settings.id, { [PLAN_ORDER_SCALE_MIGRATION_FLAG]: now() });
    return { ...counts, ran: true };
  });
}

/** Each topic with its new places, beside the old one. */
function rebased(group: readonly LessonContent[]): [next: LessonContent, topic: LessonContent][] {
  const curriculum = group.filter((topic) => !isAppCreated(topic)).sort(compareCurriculum);
  const places = new Map(curriculum.map((topic, place) => [topic, place]));
  const teacherPlaces = teacherPlacesOf(group, curriculum);
  return group.map((topic) => {
    const teacherPlanOrder = teacherPlaces.get(topic);
    const planOrder = places.get(topic) ?? topic.planOrder;
    return [{ ...topic, planOrder, ...(teacherPlanOrder !== undefined && { teacherPlanOrder }) }, topic];
  });
}

/** Where the teacher has moved a topic, all of the subject get a place of hers. */
function teacherPlacesOf(
  group: readonly LessonContent[],
  curriculum: readonly LessonContent[],
): Map<LessonContent, number> {
  if (!group.some(hasTeacherOrder)) return new Map();
  const hers = [...group].sort(compareLessonSequence);
  const isCurriculum =
    curriculum.length === hers.length && hers.every((topic, place) => topic === curriculum[place]);
  const places = hers.map((topic, place) => [topic, place] as const);
  return new Map(isCurriculum ? places.filter(([topic]) => hasTeacherOrder(topic)) : places);
}

function compareCurriculum(a: LessonContent, b: LessonContent): number {
  return (
    (a.section ?? 1) - (b.section ?? 1) ||
    compareLessonSequence({ ...a, teacherPlanOrder: undefined }, { ...b, teacherPlanOrder: undefined })
  );
}

function hasTeacherOrder({ teacherPlanOrder }: LessonContent): boolean {
  return Number.isFinite(teacherPlanOrder);
}

function hasSamePlaces(next: LessonContent, topic: LessonContent): boolean {
  return next.planOrder === topic.planOrder && next.teacherPlanOrder === topic.teacherPlanOrder;
}

/** Other devices work out the curriculum's places by themselves. */
function mustTravel(next: LessonContent, topic: LessonContent): boolean {
  if (next.teacherPlanOrder !== topic.teacherPlanOrder) return true;
  return isTeacherOwned(topic) && lessonOrderKey(next) !== lessonOrderKey(topic);
}
