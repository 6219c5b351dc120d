import type { LocalDatabase } from "@/store/core/db";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { isWithdrawn, readSettingsRow } from "./settings-row";

/** The stored row is the truth, the guards keep only a copy in memory: without this, changes of a withdrawn account would go nowhere. */
export async function loadReadOnlyMode(database: LocalDatabase): Promise<boolean> {
  const withdrawn = isWithdrawn(await readSettingsRow(database));
  setReadOnlyMode(database.name, withdrawn);
  return withdrawn;
}
