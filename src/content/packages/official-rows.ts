import type { IndexTopic, PackageTopic } from "@/content/model/content-files";
import { emptyMedia } from "@/content/model/media-refs";
import { isTeacherOwned } from "@/content/model/topic-ownership";
import { isLive, now } from "@/store/core/ids";
import type { BaseEntity, LessonContent } from "@/store/core/records";

/* How published topics become rows of this device. */

/** A topic that she deleted is nobody's: it comes back when it is published again. */
export function isKeptByTeacher(topic: LessonContent): boolean {
  return isLive(topic) && isTeacherOwned(topic);
}

/** Published places hold where they rise through the whole subject; otherwise the order of the file counts. */
export function officialOrders(topics: readonly IndexTopic[]): Map<string, number> {
  const orders = new Map<string, number>();
  for (const subject of new Set(topics.map(({ subjectId }) => subjectId))) {
    const ofSubject = topics.filter(({ subjectId }) => subjectId === subject);
    const isRising = ofSubject.every(
      ({ planOrder }, place) =>
        Number.isInteger(planOrder) && planOrder > (ofSubject[place - 1]?.planOrder ?? -1),
    );
    ofSubject.forEach(({ id, planOrder }, place) => {
      orders.set(id, isRising ? planOrder : place);
    });
  }
  return orders;
}

/** Packages leave out when a topic was written, so that an unchanged plan gives an unchanged file. */
export function buildInstalled(
  topic: PackageTopic,
  existing: LessonContent | undefined,
  place: Pick<LessonContent, "grade" | "section" | "planOrder">,
): LessonContent {
  return { ...entityFields(existing), ...topic, ...place, source: "package", isPlanAvailable: true };
}

/** A line of the syllabus, against which teaching can be recorded before its plan is there. */
export function buildStub(
  topic: IndexTopic,
  existing: LessonContent | undefined,
  planOrder: number,
): LessonContent {
  const { id, grade, subjectId, section, chapterNumber, pageStart, pageEnd } = topic;
  return {
    ...entityFields(existing),
    ...{ id, grade, subjectId, section, chapterNumber, pageStart, pageEnd, planOrder },
    topic: topic.topic,
    isChapterEnd: topic.isChapterEnd ?? false,
    isCalendarBound: topic.isCalendarBound ?? false,
    calendarNote: topic.calendarNote ?? "",
    source: "index",
    isPlanAvailable: false,
    isPlanPublished: topic.isPlanPublished,
    difficulty: "medium",
    estimatedTime: 45,
    sessionObjectives: [],
    prerequisite: "",
    teacherMaterials: [],
    studentMaterials: [],
    teachingMethod: "",
    teachingSteps: [],
    teacherNotes: [],
    homeworkSuggestions: [],
    examSampleQuestions: [],
    media: emptyMedia(),
  };
}

function entityFields(existing: LessonContent | undefined): Omit<BaseEntity, "id"> {
  const time = now();
  return {
    createdAt: existing?.createdAt ?? time,
    updatedAt: time,
    deletedAt: null,
    version: (existing?.version ?? 0) + 1,
  };
}
