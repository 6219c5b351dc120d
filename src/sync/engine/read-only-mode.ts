import { liveQuery } from "dexie";
import type { LocalDatabase } from "@/store/core/db";
import { isWithdrawn, readSettingsRow } from "@/store/core/settings-row";
import { setReadOnlyMode } from "@/store/core/write-guards";

const followed = new Set<string>();

/**
 * The stored row is the truth, the guards keep only a copy in memory: without this, changes of a withdrawn account
 * would go nowhere. From then on the copy follows what other tabs store.
 */
export async function loadReadOnlyMode(database: LocalDatabase): Promise<boolean> {
  const withdrawn = isWithdrawn(await readSettingsRow(database));
  setReadOnlyMode(database.name, withdrawn);
  if (!followed.has(database.name)) {
    followed.add(database.name);
    followReadOnlyMode(database, withdrawn);
  }
  return withdrawn;
}

function followReadOnlyMode(database: LocalDatabase, known: boolean): void {
  let before = known;
  liveQuery(async () => isWithdrawn(await readSettingsRow(database))).subscribe({
    next(withdrawn) {
      if (withdrawn !== before) setReadOnlyMode(database.name, withdrawn);
      before = withdrawn;
    },
    // A database that can't be read can't be written either.
    error() {},
  });
}
