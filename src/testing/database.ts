import { afterEach, beforeEach } from "vitest";
import { restartActiveClassroomStore } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import { refreshArchiveLock, setReadOnlyMode } from "@/store/core/write-guards";

/**
 * Gives every test of the file the empty database of a first start.
 * Test files that run at the same time have browser contexts of their own; those that follow each other share one, rows included.
 */
export function freshDatabase(): void {
  beforeEach(async () => {
    if (!db.isOpen()) await db.open();
    await db.transaction("rw", db.tables, () => Promise.all(db.tables.map((table) => table.clear())));
    await refreshArchiveLock(db);
    await restartActiveClassroomStore();
  });
  afterEach(() => setReadOnlyMode(db.name, false));
}
