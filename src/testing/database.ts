import { afterEach, beforeEach } from "vitest";
import { db } from "@/store/core/db.ts";
import { setReadOnlyMode } from "@/store/core/write-guards.ts";

/** Gives every test of the file an empty database, as on a first start. */
export function freshDatabase(): void {
  beforeEach(async () => {
    await db.delete();
    await db.open();
  });
  afterEach(() => setReadOnlyMode(db.name, false));
}
