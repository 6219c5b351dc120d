/*
 * Stores messages about students for their parents, each tied to one student and one classroom.
 * Creation joins fresh base fields with the input and stamps the row; both lists read through an
 * index, keep the live rows and sort them.
 */
import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { ParentMessage } from "@/store/core/records";
import { addStamped, type RecordFields } from "@/store/core/stamped-writes";
import { byNewestDate } from "@/store/rules/text-order";
import { BaseDexieRepository, liveRows } from "./base-repository";

export type ParentMessageInput = RecordFields<ParentMessage>;

export class DexieParentMessageRepository extends BaseDexieRepository<ParentMessage> {
  constructor() {
    super(db.parentMessages, "ParentMessage");
  }

  create(input: ParentMessageInput): Promise<ParentMessage> {
    return addStamped(this.table, { ...createBaseEntity(), ...input });
  }

  async getByStudent(studentId: string): Promise<ParentMessage[]> {
    // Rows matched on one student don't come out of the index by date, so they are sorted after
    // loading.
    return (await liveRows(this.table.where("studentId").equals(studentId))).sort(byNewestDate);
  }

  async getByClassroom(classroomId: string): Promise<ParentMessage[]> {
    return (await liveRows(this.table.where("classroomId").equals(classroomId))).sort(byNewestDate);
  }
}
