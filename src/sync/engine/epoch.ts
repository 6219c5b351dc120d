import type { LocalDatabase } from "@/store/core/db";
import { readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import type { SyncSettings } from "@/store/core/sync-settings";

/** The local state was reset while a step was under way: nothing of the step may be written any more. */
export class EpochChanged extends Error {
  override readonly name = "EpochChanged";
  constructor() {
    super("بازیابی در میانه‌ی دور");
  }
}

export function assertEpoch(row: SyncSettings | null | undefined, epoch: number): void {
  if ((row?.syncEpoch ?? 0) !== epoch) throw new EpochChanged();
}

/** Rejects with `EpochChanged` instead of writing into a state that was reset. */
export function writeInEpoch(
  database: LocalDatabase,
  epoch: number,
  fields: Partial<SyncSettings>,
): Promise<void> {
  return database.transaction("rw", database.appSettings, async () => {
    assertEpoch(await readSettingsRow(database), epoch);
    await writeSyncSettings(database, fields);
  });
}
