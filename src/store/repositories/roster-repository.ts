import { isLive, now } from "@/store/core/ids";
import type { SyncedEntity } from "@/store/core/records";
import { addStamped, putStamped } from "@/store/core/stamped-writes";
import { assertSchoolWrite } from "@/store/rules/school-write-guard";
import { BaseDexieRepository } from "./base-repository";

/**
 * What classrooms and students have in common: a school or a new school year adds them under ids that are fixed beforehand,
 * so that the same step taken twice, or on two devices, makes one row.
 */
export abstract class RosterRepository<T extends SyncedEntity> extends BaseDexieRepository<T> {
  /** Brings a deleted row back; null when there is none. */
  restoreDeleted(id: string): Promise<T | null> {
    return this.table.db.transaction("rw", this.table, async () => {
      const row = await this.table.get(id);
      if (!row || isLive(row)) return null;
      return putStamped(this.table, { ...row, deletedAt: null, updatedAt: now() }, row);
    });
  }

  /** A row stored under the id stays as it is, deleted or not: what the teacher deleted must not come back by itself. */
  protected addOnce(row: T): Promise<{ row: T; created: boolean }> {
    return this.table.db.transaction("rw", this.table, async () => {
      const stored = await this.table.get(row.id);
      return stored
        ? { row: stored, created: false }
        : { row: await addStamped(this.table, row), created: true };
    });
  }

  /** A live row stays as it is; a deleted one is replaced and keeps only its time of creation. */
  protected addOrRevive(row: T): Promise<{ row: T; created: boolean }> {
    return this.table.db.transaction("rw", this.table, async () => {
      const stored = await this.table.get(row.id);
      if (!stored) return { row: await addStamped(this.table, row), created: true };
      if (isLive(stored)) return { row: stored, created: false };
      const revived = { ...row, createdAt: stored.createdAt };
      return { row: await putStamped(this.table, revived, stored), created: true };
    });
  }

  /** As `updateLive`, but gives null where no live row stands, and writes nothing when `change` gives the same row back. */
  protected changeIfLive(id: string, change: (row: T) => T): Promise<T | null> {
    return this.table.db.transaction("rw", this.table, async () => {
      const row = await this.getById(id);
      const changed = row && change(row);
      if (!changed || changed === row) return row;
      return putStamped(this.table, { ...changed, updatedAt: now() }, row);
    });
  }

  /** The school's way to change a row: only its own fields, and no write when they are as it wants them. */
  protected changeForSchool(
    id: string,
    transform: (copy: T) => T,
    check?: (row: T, changedFields: readonly string[]) => void,
  ): Promise<T | null> {
    return this.changeIfLive(id, (row) => {
      const wanted = transform({ ...row });
      const changedFields = assertSchoolWrite(this.table.name, row, wanted);
      check?.(row, changedFields);
      return changedFields.length ? wanted : row;
    });
  }
}
