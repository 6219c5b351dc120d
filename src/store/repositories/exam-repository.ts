import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { Exam } from "@/store/core/records";
import { addStamped, type RecordFields } from "@/store/core/stamped-writes";
import { byNewestDate } from "@/store/rules/text-order";
import { BaseDexieRepository, liveRows } from "./base-repository";

export type ExamInput = RecordFields<Exam>;

export class DexieExamRepository extends BaseDexieRepository<Exam> {
  constructor() {
    super(db.exams, "Exam");
  }

  create(input: ExamInput): Promise<Exam> {
    return addStamped(this.table, { ...createBaseEntity(), ...input });
  }

  async getByClassroom(classroomId: string): Promise<Exam[]> {
    return (await liveRows(this.table.where("classroomId").equals(classroomId))).sort(byNewestDate);
  }
}
