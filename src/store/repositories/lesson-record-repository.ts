import { db } from "@/store/core/db";
import { createBaseEntity, isLive } from "@/store/core/ids";
import type { LessonRecord } from "@/store/core/records";
import { addStamped, type RecordFields } from "@/store/core/stamped-writes";
import { BaseDexieRepository, liveRows, type Patch } from "./base-repository";

export type LessonRecordInput = RecordFields<LessonRecord>;
export type ClassroomSubjectPair = Pick<LessonRecord, "classroomId" | "subjectId">;

/** Only completed records count as teaching. */
export class DexieLessonRecordRepository extends BaseDexieRepository<LessonRecord> {
  constructor() {
    super(db.lessonRecords, "LessonRecord");
  }

  create(input: LessonRecordInput): Promise<LessonRecord> {
    return addStamped(this.table, { ...createBaseEntity(), ...input });
  }

  update({ id, ...changes }: Patch<LessonRecord>): Promise<LessonRecord> {
    return this.updateLive(id, (row) => ({ ...row, ...changes }));
  }

  getByDate(date: string): Promise<LessonRecord[]> {
    return liveRows(this.table.where("date").equals(date));
  }

  getBySubject(subjectId: string): Promise<LessonRecord[]> {
    return liveRows(this.table.where("subjectId").equals(subjectId));
  }

  getByClassroomAndDate(classroomId: string, date: string): Promise<LessonRecord[]> {
    return liveRows(this.table.where("[classroomId+date]").equals([classroomId, date]));
  }

  /** The lesson recorded last, whatever day it was for. */
  async getLatest(classroomId: string, subjectId: string): Promise<LessonRecord | null> {
    let latest: LessonRecord | null = null;
    for (const record of await this.getTaught(classroomId, subjectId)) {
      if (!latest || record.createdAt > latest.createdAt) latest = record;
    }
    return latest;
  }

  async getTaughtLessonContentIds(classroomId: string, subjectId: string): Promise<Set<string>> {
    const records = await this.getTaught(classroomId, subjectId);
    return new Set(records.flatMap((record) => record.lessonContentIds));
  }

  private getTaught(classroomId: string, subjectId: string): Promise<LessonRecord[]> {
    return liveRows(
      this.table.where("classroomId").equals(classroomId),
      (row) => row.subjectId === subjectId && isTaught(row),
    );
  }

  async getClassroomSubjectPairs(): Promise<ClassroomSubjectPair[]> {
    const pairs = new Map<string, ClassroomSubjectPair>();
    for (const { classroomId, subjectId } of await liveRows(this.table, isTaught)) {
      const key = `${classroomId} ${subjectId}`;
      if (!pairs.has(key)) pairs.set(key, { classroomId, subjectId });
    }
    return [...pairs.values()];
  }
}

function isTaught(record: LessonRecord): boolean {
  return isLive(record) && record.completed;
}
