import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { Subject } from "@/store/core/records";
import { addUntracked } from "@/store/core/stamped-writes";
import { BaseDexieRepository, liveRows } from "./base-repository";

type SubjectInput = Pick<Subject, "name" | "grade" | "sortOrder" | "color" | "icon"> & {
  isDefault?: boolean;
};

export class DexieSubjectRepository extends BaseDexieRepository<Subject> {
  constructor() {
    super(db.subjects, "Subject");
  }

  async create({ name, grade, sortOrder, color, icon, isDefault = false }: SubjectInput): Promise<Subject> {
    const subject = { ...createBaseEntity(), name, grade, sortOrder, color, icon, isDefault };
    return addUntracked(this.table, subject);
  }

  getByGrade(grade: number): Promise<Subject[]> {
    return liveRows(this.table.where("grade").equals(grade));
  }

  async getDefaultSubjects(grade: number): Promise<Subject[]> {
    return (await this.getByGrade(grade)).filter((subject) => subject.isDefault);
  }
}
