import { db } from "@/store/core/db";
import { aiResultId, isLive, now } from "@/store/core/ids";
import type { AiResult, AiResultType } from "@/store/core/records";
import { putStamped, putTyped, type RecordFields } from "@/store/core/stamped-writes";
import { createId } from "@/store/rules/create-id";
import { compareText } from "@/store/rules/text-order";
import { liveRows } from "./base-repository";

/** The texts that the language model wrote about a student: one for each month summary and each subject. */
export class DexieAiResultRepository {
  private readonly table = db.aiResults;

  /** Replaces the earlier text for the same month or subject. */
  create(input: RecordFields<AiResult>, typedAt = now()): Promise<AiResult> {
    const { classroomId, studentId, type, content, monthKey, subjectId } = input;
    const fields = { classroomId, studentId, type, content, monthKey, subjectId, updatedAt: typedAt };
    return putTyped(this.table, aiResultId(fields) ?? createId(), fields);
  }

  async getByStudent(studentId: string, type: AiResultType): Promise<AiResult[]> {
    const rows = await liveRows(this.table.where("[studentId+type]").equals([studentId, type]));
    return rows.sort((a, b) => compareText(b.createdAt, a.createdAt));
  }

  async getLatestByStudentAndMonth(studentId: string, monthKey: string): Promise<AiResult | null> {
    const rows = await this.getByStudent(studentId, "monthly_summary");
    return rows.find((row) => row.monthKey === monthKey) ?? null;
  }

  async getByStudentAndSubject(studentId: string, subjectId: string): Promise<AiResult | null> {
    const rows = await this.getByStudent(studentId, "descriptive_report");
    return rows.find((row) => row.subjectId === subjectId) ?? null;
  }

  async getByClassroomAndType(classroomId: string, type: AiResultType): Promise<AiResult[]> {
    const rows = await liveRows(this.table.where("classroomId").equals(classroomId));
    return rows.filter((row) => row.type === type);
  }

  async getCountByClassroom(classroomId: string): Promise<number> {
    return (await liveRows(this.table.where("classroomId").equals(classroomId))).length;
  }

  async delete(id: string): Promise<void> {
    await db.transaction("rw", this.table, async () => {
      const row = await this.table.get(id);
      const time = now();
      if (row && isLive(row)) {
        await putStamped(this.table, { ...row, deletedAt: time, updatedAt: time }, row);
      }
    });
  }
}
