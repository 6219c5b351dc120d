import { db } from "@/store/core/db";
import { createBaseEntity, isLive } from "@/store/core/ids";
import type { LessonRecord } from "@/store/core/records";
import { addStamped, type RecordFields } from "@/store/core/stamped-writes";
import { compareText } from "@/store/rules/text-order";
import { BaseDexieRepository, liveRows } from "./base-repository";

export type LessonRecordInput = RecordFields<LessonRecord>;
type ClassroomSubjectPair = Pick<LessonRecord, "classroomId" | "subjectId">;

/** Only completed records count as teaching. */
export class DexieLessonRecordRepository extends BaseDexieRepository<LessonRecord> {
  constructor() {
    super(db.lessonRecords, "LessonRecord");
  }

  create(input: LessonRecordInput): Promise<LessonRecord> {
    return addStamped(this.table, { ...createBaseEntity(), ...input });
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

  /** Also the lessons not completed. */
  getByClassroom(classroomId: string): Promise<LessonRecord[]> {
    return liveRows(this.table.where("classroomId").equals(classroomId));
  }

  /** The lessons, also those not completed, in which any of the topics stands. */
  getByTopics(lessonContentIds: readonly string[]): Promise<LessonRecord[]> {
    return liveRows(this.table.where("lessonContentIds").anyOf(lessonContentIds).distinct());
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

  /** The classroom's teaching of a subject, or of all. */
  getTaught(classroomId: string, subjectId?: string): Promise<LessonRecord[]> {
    return liveRows(
      this.table.where("classroomId").equals(classroomId),
      (row) => isTaught(row) && (subjectId === undefined || row.subjectId === subjectId),
    );
  }

  /**
   * The classrooms and subjects with at least one taught lesson, in the order of the table.
   * Index keys tell whose a record is, so that some rows are read and not the lessons of all school years.
   * One question follows the other: a tap would wait behind the answers of a hundred at once.
   */
  getClassroomSubjectPairs(): Promise<ClassroomSubjectPair[]> {
    return db.transaction("r", this.table, async () => {
      const classrooms = await this.readKeys("classroomId");
      const subjects = await this.readKeys("subjectId");
      const idsByPair = new Map<string, string[]>();
      for (const [id, classroomId] of classrooms) {
        const pair = `${classroomId} ${subjects.get(id)}`;
        const ids = idsByPair.get(pair);
        if (ids) ids.push(id);
        else idsByPair.set(pair, [id]);
      }
      const first: LessonRecord[] = [];
      for (const ids of idsByPair.values()) {
        const record = await this.findTaught(ids);
        if (record) first.push(record);
      }
      return first
        .sort((a, b) => compareText(a.id, b.id))
        .map(({ classroomId, subjectId }) => ({ classroomId, subjectId }));
    });
  }

  /** The indexed value of every record by its id; those of one value come in the order of their ids. */
  private async readKeys(index: "classroomId" | "subjectId"): Promise<Map<string, string>> {
    const valuesById = new Map<string, string>();
    for (const value of (await this.table.orderBy(index).uniqueKeys()).map(String)) {
      for (const id of await this.table.where(index).equals(value).primaryKeys()) valuesById.set(id, value);
    }
    return valuesById;
  }

  private async findTaught(ids: readonly string[]): Promise<LessonRecord | undefined> {
    for (const id of ids) {
      const record = await this.table.get(id);
      if (record && isTaught(record)) return record;
    }
    return undefined;
  }
}

function isTaught(record: LessonRecord): boolean {
  return isLive(record) && record.completed;
}
