import type { LocalDatabase } from "@/store/core/db";

/** "adopt": the local records become the account's. "set_aside": they make room for what the account holds. */
export type SwitchMode = "adopt" | "set_aside";

/** Binds the local data to another account. */
export async function switchLocalDataToAccount(
  _database: LocalDatabase,
  _accountKey: string,
  _time: string,
  _mode: SwitchMode,
): Promise<void> {
  throw new Error("No account can take over local records yet");
}
