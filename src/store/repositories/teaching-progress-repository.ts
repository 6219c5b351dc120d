import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { BaseEntity, TeachingProgress } from "@/store/core/records";
import { addUntracked } from "@/store/core/stamped-writes";
import { BaseDexieRepository, liveRows } from "./base-repository";

type TeachingProgressInput = Omit<TeachingProgress, keyof BaseEntity>;

/** Computed on each device from its records: it never travels, and no guard holds it back. */
export class DexieTeachingProgressRepository extends BaseDexieRepository<TeachingProgress> {
  constructor() {
    super(db.teachingProgress, "TeachingProgress");
  }

  async create(input: TeachingProgressInput): Promise<TeachingProgress> {
    const progress = { ...createBaseEntity(), ...input };
    return addUntracked(this.table, progress);
  }

  getByClassroomId(classroomId: string): Promise<TeachingProgress[]> {
    return liveRows(this.table.where("classroomId").equals(classroomId));
  }

  async getBySubject(classroomId: string, subjectId: string): Promise<TeachingProgress | null> {
    const rows = await this.getByClassroomId(classroomId);
    return rows.find((row) => row.subjectId === subjectId) ?? null;
  }
}
