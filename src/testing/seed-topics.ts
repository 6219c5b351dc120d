import { emptyMedia } from "@/content/model/media-refs";
import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { LessonContent } from "@/store/core/records";

/** Topics for tests, in the order of the plan, each under its title as id. Fields that aren't given are those of a short plan. */
export async function seedTopics(
  grade: number,
  subjectId: string,
  topics: readonly (string | ({ topic: string } & Partial<LessonContent>))[],
): Promise<LessonContent[]> {
  const rows = topics.map((given, place): LessonContent => {
    const fields = typeof given === "string" ? { topic: given } : given;
    return {
      ...createBaseEntity(),
      id: fields.topic,
      grade,
      subjectId,
      planOrder: place + 1,
      source: "package",
      isPlanAvailable: true,
      section: 1,
      pageStart: 10 + place * 4,
      pageEnd: 13 + place * 4,
      chapterNumber: 1,
      difficulty: "easy",
      estimatedTime: 45,
      isChapterEnd: false,
      isCalendarBound: false,
      calendarNote: "",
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
      ...fields,
    };
  });
  await db.lessonContent.bulkAdd(rows);
  return rows;
}
