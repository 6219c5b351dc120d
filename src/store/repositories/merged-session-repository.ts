import { db } from "@/store/core/db";
import { createBaseEntity, isLive, now } from "@/store/core/ids";
import type { MergedSession } from "@/store/core/records";
import { addStamped, putStamped, type RecordFields } from "@/store/core/stamped-writes";
import { getTodayString } from "@/store/rules/dates";
import { liveRows } from "./base-repository";

type MergedSessionInput = Omit<RecordFields<MergedSession>, "isActive" | "confirmedAt">;

/** Catch-up sessions that teach several pending topics together. */
export class DexieMergedSessionRepository {
  private readonly table = db.mergedSessions;

  create(input: MergedSessionInput): Promise<MergedSession> {
    const { classroomId, sourceItems, mergedPlan, rationale, focusGuidance } = input;
    return addStamped(this.table, {
      ...createBaseEntity(),
      classroomId,
      sourceItems,
      mergedPlan,
      rationale,
      focusGuidance,
      isActive: true,
      confirmedAt: getTodayString(),
    });
  }

  async getActiveByClassroom(classroomId: string): Promise<MergedSession[]> {
    const rows = await liveRows(this.table.where("classroomId").equals(classroomId));
    return rows.filter((row) => row.isActive);
  }

  async getActiveByPrimaryContent(
    classroomId: string,
    lessonContentId: string,
  ): Promise<MergedSession | null> {
    const rows = await this.getActiveByClassroom(classroomId);
    const isPrimary = ({ sourceItems }: MergedSession) =>
      sourceItems.length >= 2 && sourceItems[0]?.lessonContentId === lessonContentId;
    return rows.find(isPrimary) ?? null;
  }

  async deactivate(id: string): Promise<void> {
    await db.transaction("rw", this.table, async () => {
      const row = await this.table.get(id);
      if (row) await putStamped(this.table, { ...row, isActive: false, updatedAt: now() }, row);
    });
  }

  async getById(id: string): Promise<MergedSession | null> {
    const row = await this.table.get(id);
    return row && isLive(row) ? row : null;
  }
}
