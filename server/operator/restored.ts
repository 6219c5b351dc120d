import { randomUUID } from "node:crypto";
import { StartError } from "../errors";
import { NUMBERS_SKIPPED } from "../sync/rules/set-back";
import type { Command, OperatorCommand } from "./command";
import { readOptions } from "./options";

/*
 * The seconds since 1970 count too: when the same copy comes back a second time, its accounts must not give again the
 * numbers that they gave after the first.
 */

export const restored: OperatorCommand = {
  name: "restored",
  help: `  node dist/server/operator.js restored
      To be run once after the database was set back to a copy, before the server starts. Every device then
      compares its records with the server's, and sends what the copy lacks.`,
  read,
};

function read(args: string[]): Command {
  readOptions(args, {});
  return async ({ database, now }) => {
    const damage = await database.findDamage();
    if (damage)
      throw new StartError(
        `The database is damaged, and nothing was changed: ${damage}\nSet the copy back once more, after removing dorvik.db-wal and dorvik.db-shm.`,
      );
    const accounts = await database.run(
      `UPDATE sync_accounts SET gen = ?1 || account_id,
        seq = CASE WHEN seq + ?2 > ?3 THEN seq + ?2 ELSE ?3 END`,
      [`${randomUUID()} `, NUMBERS_SKIPPED, Math.floor(now / 1000)],
    );
    return `The devices of ${accounts} accounts will bring the server up to date.`;
  };
}
