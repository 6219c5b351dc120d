/*
 * Keeps the teacher's decisions to skip a topic, at most one per classroom and topic when an id
 * can be derived. `create` writes under that derived id, so a repeated decision meets the earlier
 * row, and the readers return live rows by subject, classroom or topic.
 */
import Dexie from "dexie";
import { db } from "@/store/core/db";
import { isLive, skippedTopicId } from "@/store/core/ids";
import type { SkippedTopic } from "@/store/core/records";
import { putDeterministic, type RecordFields } from "@/store/core/stamped-writes";
import { createId } from "@/store/rules/create-id";
import { BaseDexieRepository, liveRows } from "./base-repository";

type SkippedTopicInput = Omit<RecordFields<SkippedTopic>, "kind"> & Partial<Pick<SkippedTopic, "kind">>;

/** One row for each classroom and topic. */
export class DexieSkippedTopicRepository extends BaseDexieRepository<SkippedTopic> {
  constructor() {
    super(db.skippedTopics, "SkippedTopic");
  }

  /** Skipping a topic again replaces the earlier decision. */
  create(input: SkippedTopicInput): Promise<SkippedTopic> {
    const { classroomId, subjectId, lessonContentId, kind = "deferred", reason } = input;
    // Without a derived id the row gets a new one, and a repeat would then not meet it.
    return putDeterministic(this.table, skippedTopicId(input) ?? createId(), {
      classroomId,
      subjectId,
      lessonContentId,
      kind,
      reason,
    });
  }

  getByClassroomAndSubject(classroomId: string, subjectId: string): Promise<SkippedTopic[]> {
    return liveRows(this.table.where("[classroomId+subjectId]").equals([classroomId, subjectId]));
  }

  /** By subject id, then row id. */
  getByClassroom(classroomId: string): Promise<SkippedTopic[]> {
    // The two bounds enclose every possible subject id, so one range over the compound index
    // covers the whole classroom, already sorted.
    return liveRows(
      this.table
        .where("[classroomId+subjectId]")
        .between([classroomId, Dexie.minKey], [classroomId, Dexie.maxKey]),
    );
  }

  async getByLessonContentId(classroomId: string, lessonContentId: string): Promise<SkippedTopic | null> {
    // The index knows only the topic and matches it in all classrooms; the filter narrows the rows
    // to this one.
    const rows = await liveRows(
      this.table.where("lessonContentId").equals(lessonContentId),
      (row) => isLive(row) && row.classroomId === classroomId,
    );
    return rows[0] ?? null;
  }
}
