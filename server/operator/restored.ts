import { StartError } from "../errors";
import { tellOfSetBack } from "../sync/sync-accounts";
import type { Command, OperatorCommand } from "./command";
import { readOptions } from "./options";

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
    const accounts = await tellOfSetBack(database, now);
    return `The devices of ${accounts} accounts will bring the server up to date.`;
  };
}
