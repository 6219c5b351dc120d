import { db } from "@/store/core/db";
import { createBaseEntity, isLive } from "@/store/core/ids";
import type { Homework } from "@/store/core/records";
import { addStamped, type RecordFields } from "@/store/core/stamped-writes";
import { compareText } from "@/store/rules/text-order";
import { BaseDexieRepository, liveRows } from "./base-repository";

type WithDefault = "generatedByAI" | "difficultyLevel" | "assignedStudentIds";
export type HomeworkInput = Omit<RecordFields<Homework>, WithDefault> & Partial<Pick<Homework, WithDefault>>;

export class DexieHomeworkRepository extends BaseDexieRepository<Homework> {
  constructor() {
    super(db.homework, "Homework");
  }

  create(input: HomeworkInput): Promise<Homework> {
    return addStamped(this.table, {
      ...createBaseEntity(),
      ...input,
      generatedByAI: input.generatedByAI ?? false,
      difficultyLevel: input.difficultyLevel ?? "general",
      assignedStudentIds: [...(input.assignedStudentIds ?? [])],
    });
  }

  getByClassroomId(classroomId: string): Promise<Homework[]> {
    return liveRows(this.table.where("classroomId").equals(classroomId));
  }

  /** What a classroom was given on one day. */
  getByAssignedDate(classroomId: string, date: string): Promise<Homework[]> {
    return liveRows(
      this.table.where("dateAssigned").equals(date),
      (row) => isLive(row) && row.classroomId === classroomId,
    );
  }

  getBySubject(subjectId: string): Promise<Homework[]> {
    return liveRows(this.table.where("subjectId").equals(subjectId));
  }

  /** Of all classrooms, the latest first. */
  getRecent(limit = 10): Promise<Homework[]> {
    return db.transaction("r", this.table, async () => {
      const latest = this.table.orderBy("dateAssigned").reverse().filter(isLive);
      const oldest = (await latest.limit(limit).toArray()).at(-1);
      if (!oldest) return [];
      // All of the last day are read, for the index gives them in the opposite order.
      const rows = await liveRows(this.table.where("dateAssigned").aboveOrEqual(oldest.dateAssigned));
      return rows.sort((a, b) => compareText(b.dateAssigned, a.dateAssigned)).slice(0, limit);
    });
  }
}
