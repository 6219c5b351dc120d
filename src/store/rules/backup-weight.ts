import { isRecord } from "./untrusted";

/** The tables of a backup that hold a teacher's records, by the names that they have there. */
export const WEIGHED_TABLES = [
  "classrooms",
  "students",
  "weeklySchedules",
  "attendance",
  "lessonRecords",
  "homework",
  "studentNotes",
  "dailyNotes",
  "classroomQuestions",
  "exams",
  "examResults",
  "parentMessages",
  "parentMeetings",
  "skippedTopics",
  "aiResults",
  "mergedSessions",
  "localLessonContent",
] as const;

/** How many records a backup holds, by the row counts of its tables. Undefined when it came without any counts. */
export function backupWeight(counts: unknown): number | undefined {
  if (!isRecord(counts)) return undefined;
  return WEIGHED_TABLES.reduce((sum, table) => {
    const count = counts[table];
    return typeof count === "number" && Number.isInteger(count) && count > 0 ? sum + count : sum;
  }, 0);
}

/** Whether so little is left that the fuller backup must not be given up for it. */
export const isSharpDrop = (weight: number, fullerWeight: number) => weight * 2 < fullerWeight;
