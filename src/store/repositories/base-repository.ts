import type { Collection, Table } from "dexie";
import { isLive, now } from "@/store/core/ids";
import type { BaseEntity } from "@/store/core/records";
import {
  assertNaturalKeyUnchanged,
  bulkPutStamped,
  putStamped,
  putUntracked,
} from "@/store/core/stamped-writes";
import { isSyncTable } from "@/store/core/write-guards";

/** Runs a query and keeps what passes the filter, in the order read. */
export async function liveRows<T extends BaseEntity>(
  query: Collection<T, string> | Table<T, string>,
  filter: (row: T) => boolean = isLive,
): Promise<T[]> {
  return (await query.toArray()).filter(filter);
}

/** Fields to change; one given as `undefined` is removed from the row. */
export type Patch<T extends BaseEntity> = { id: string } & Partial<Omit<T, keyof BaseEntity>>;

export abstract class BaseDexieRepository<T extends BaseEntity> {
  protected readonly isSynced: boolean;

  /** `kind` names the record in the errors: "Student" gives "Student not found". */
  constructor(
    protected readonly table: Table<T, string>,
    private readonly kind: string,
  ) {
    this.isSynced = isSyncTable(table.name);
  }

  getAll(): Promise<T[]> {
    return liveRows(this.table);
  }

  async getById(id: string): Promise<T | null> {
    const row = await this.table.get(id);
    return row && isLive(row) ? row : null;
  }

  update({ id, ...changes }: Patch<T>): Promise<T> {
    return this.updateLive(id, (row) => {
      assertNaturalKeyUnchanged(this.table.name, row, changes);
      return { ...row, ...changes };
    });
  }

  /**
   * The one way to change a stored row: it is read, changed and written inside one transaction (the caller's, if there is one),
   * so nothing that is written in between can be lost.
   */
  protected updateLive(id: string, change: (row: T) => T): Promise<T> {
    return this.table.db.transaction("rw", this.table, async () => {
      const row = await this.getById(id);
      if (!row) throw new Error(this.notFoundMessage(id));
      return this.write({ ...change(row), updatedAt: now() }, row);
    });
  }

  protected notFoundMessage(_id: string): string {
    return `${this.kind} not found`;
  }

  protected write(row: T, previous: T): Promise<T> {
    return (this.isSynced ? putStamped : putUntracked)(this.table, row, previous);
  }

  async softDelete(id: string): Promise<void> {
    await this.table.db.transaction("rw", this.table, async () => {
      const row = await this.getById(id);
      const time = now();
      if (row) await this.write({ ...row, deletedAt: time, updatedAt: time }, row);
    });
  }

  /** Records are never removed. */
  delete(id: string): Promise<void> {
    return this.softDelete(id);
  }

  /** Deletes all or, when one of them is refused, as many as it can. */
  async softDeleteMany(ids: readonly string[]): Promise<{ deleted: number; failed: number }> {
    try {
      return { deleted: await this.softDeleteTogether(ids), failed: 0 };
    } catch {
      return this.softDeleteOneByOne(ids);
    }
  }

  private softDeleteTogether(ids: readonly string[]): Promise<number> {
    return this.table.db.transaction("rw", this.table, async () => {
      const rows = (await this.table.bulkGet([...new Set(ids)])).filter((row) => row !== undefined);
      const live = rows.filter(isLive);
      const time = now();
      const markDeleted = (row: T): T => ({ ...row, deletedAt: time, updatedAt: time });
      if (this.isSynced) {
        if (live.length) await bulkPutStamped(this.table, live, markDeleted);
      } else {
        for (const row of live) await putUntracked(this.table, markDeleted(row), row);
      }
      return live.length;
    });
  }

  private async softDeleteOneByOne(ids: readonly string[]): Promise<{ deleted: number; failed: number }> {
    const counts = { deleted: 0, failed: 0, skipped: 0 };
    for (const id of ids) {
      const outcome = await this.softDeleteAlone(id).catch(() => "failed" as const);
      counts[outcome]++;
    }
    return { deleted: counts.deleted, failed: counts.failed };
  }

  private async softDeleteAlone(id: string): Promise<"deleted" | "failed" | "skipped"> {
    const row = await this.table.get(id);
    if (!row) return "failed";
    if (!isLive(row)) return "skipped";
    await this.softDelete(id);
    return "deleted";
  }
}

/** Keeps one row for the whole device or account. */
export abstract class SingleRowRepository<T extends BaseEntity> extends BaseDexieRepository<T> {
  /** Gives the changed row; without one nothing is written, and the answer is null. */
  patch(changes: Omit<Patch<T>, "id">): Promise<T | null> {
    return this.table.db.transaction("rw", this.table, async () => {
      const [row] = await this.getAll();
      return row ? this.write({ ...row, ...changes, updatedAt: now() }, row) : null;
    });
  }
}
