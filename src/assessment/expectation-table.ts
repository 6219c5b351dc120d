import { PERFORMANCE_LEVEL_OPTIONS } from "@/shell/controls/performance-levels";
import type { LessonContent, PerformanceLevel, RatedObjective } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { expectationKey } from "./expectation-details";

const MAX_ROWS = 6;

/** An objective of a lesson, on which each student is rated. */
export interface ExpectationRow extends RatedObjective {
  /** What results are stored under. */
  key: string;
  lessonContentId: string;
  objectiveIndex: number;
}

export interface ExpectationTable {
  status: "ready" | "no-content" | "no-objectives" | "no-activities";
  expectations: ExpectationRow[];
  /** Of all objectives, also of those for which the table has no room. */
  total: number;
  capped: boolean;
}

export type ExpectationLevels = Record<string, PerformanceLevel>;

/** The objectives of the chosen topics or, when none is chosen, of the chosen chapters. */
export async function getExpectationTable(
  grade: number,
  subjectId: string,
  chapterNumbers: readonly number[],
  lessonContentIds: readonly string[],
): Promise<ExpectationTable> {
  const contents = await repositories.lessonContent.getByGradeSubject(grade, subjectId);
  if (contents.length === 0) return emptyTable("no-content");
  return tableOf(
    contents.filter(({ id, chapterNumber }) =>
      lessonContentIds.length > 0 ? lessonContentIds.includes(id) : chapterNumbers.includes(chapterNumber),
    ),
  );
}

/** The objectives of every topic that speaks of one of the chosen activities. */
export async function getActivityExpectationTable(
  grade: number,
  subjectId: string,
  activities: readonly string[],
  keywordsOf: Readonly<Record<string, readonly string[]>>,
): Promise<ExpectationTable> {
  const contents = await repositories.lessonContent.getByGradeSubject(grade, subjectId);
  if (contents.length === 0) return emptyTable("no-content");
  if (activities.length === 0) return emptyTable("no-activities");
  const keywords = activities.flatMap((activity) => keywordsOf[activity] ?? []);
  return tableOf(
    contents.filter((content) => {
      const text = [content.topic, ...objectivesOf(content)].join(" ");
      return keywords.some((keyword) => text.includes(keyword));
    }),
  );
}

export type TopicChoice = Pick<LessonContent, "id" | "topic" | "chapterNumber">;

/** The topics of the chapters whose plans are on the device. */
export function selectTopicsFromContent(
  contents: readonly LessonContent[],
  chapterNumbers: readonly number[],
): TopicChoice[] {
  return inBookOrder(
    contents.filter((content) => content.isPlanAvailable && chapterNumbers.includes(content.chapterNumber)),
  ).map(({ id, topic, chapterNumber }) => ({ id, topic, chapterNumber }));
}

/** A student's ratings for the rows that the table has now. */
export function projectExpectationLevels(
  levels: ExpectationLevels | undefined,
  rows: readonly ExpectationRow[],
): ExpectationLevels {
  return Object.fromEntries(
    rows.flatMap(({ key }) => {
      const level = levels?.[key];
      return level ? [[key, level]] : [];
    }),
  );
}

/** What an exam keeps of its table. */
export function ratedObjectives(rows: readonly ExpectationRow[]): Record<string, RatedObjective> {
  return Object.fromEntries(
    rows.map(({ key, text, topic, chapterNumber }) => [key, { text, topic, chapterNumber }]),
  );
}

/** The one in the middle; of two, the lower. */
export function computeOverallLevel(levels: readonly PerformanceLevel[]): PerformanceLevel | null {
  const order = PERFORMANCE_LEVEL_OPTIONS.map((option) => option.value);
  const sorted = [...levels].sort((a, b) => order.indexOf(a) - order.indexOf(b));
  return sorted[Math.floor((sorted.length - 1) / 2)] ?? null;
}

function tableOf(contents: readonly LessonContent[]): ExpectationTable {
  const rows = inBookOrder(contents).flatMap((content) =>
    objectivesOf(content).map((text, objectiveIndex) => ({
      key: expectationKey(content.id, objectiveIndex),
      text,
      lessonContentId: content.id,
      topic: content.topic,
      chapterNumber: content.chapterNumber,
      objectiveIndex,
    })),
  );
  if (rows.length === 0) return emptyTable("no-objectives");
  return {
    status: "ready",
    expectations: rows.slice(0, MAX_ROWS),
    total: rows.length,
    capped: rows.length > MAX_ROWS,
  };
}

function emptyTable(status: ExpectationTable["status"]): ExpectationTable {
  return { status, expectations: [], total: 0, capped: false };
}

/** Where a page of the chapter isn't known, the order of the lessons stands: a 0 would put the known ones last. */
function inBookOrder(contents: readonly LessonContent[]): LessonContent[] {
  const unpaged = new Set(
    contents.filter((content) => !content.pageStart).map((content) => content.chapterNumber),
  );
  const pageOf = ({ chapterNumber, pageStart }: LessonContent) =>
    unpaged.has(chapterNumber) ? 0 : pageStart;
  return [...contents].sort((a, b) => a.chapterNumber - b.chapterNumber || pageOf(a) - pageOf(b));
}

/** A topic that was set back to its original may have null in place of a list. */
function objectivesOf(content: LessonContent): readonly string[] {
  return content.sessionObjectives ?? [];
}
