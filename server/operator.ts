import { existsSync } from "node:fs";
import { databaseFileOf, openDatabase } from "./database/database";
import { MIGRATIONS } from "./database/migrations";
import { openEncryption } from "./encryption";
import { StartError } from "./errors";
import { HELP, readCommand } from "./operator/commands";
import { placeOf, readSettings } from "./settings";

/** The operator's command, beside the running server or without it: `node dist/server/operator.js`. */
try {
  console.log(await run(process.argv.slice(2)));
} catch (error) {
  console.error(error instanceof StartError ? error.message : error);
  process.exitCode = 1;
}

async function run(args: string[]): Promise<string> {
  if (args.length === 0 || args.includes("--help")) return HELP;
  const command = readCommand(args);
  if (typeof command === "string") return command;
  const settings = readSettings();
  const { dataDir, databaseUrl } = settings;
  // Opening would make a new database, and what is published there reaches nobody.
  if (!databaseUrl && !existsSync(databaseFileOf(dataDir)))
    throw new StartError(`${dataDir} holds no server's data. Name the server's folder: DATA_DIR=…`);
  // On other data than the server's, a command reports success like any other.
  const place = `Data: ${placeOf(settings)}`;
  const database = await openDatabase(dataDir, databaseUrl, MIGRATIONS);
  try {
    const encryption = await openEncryption(database, settings);
    return `${await command({ database, encryption, dataDir, now: Date.now() })}\n\n${place}`;
  } catch (error) {
    throw error instanceof StartError ? new StartError(`${error.message}\n\n${place}`) : error;
  } finally {
    database.close();
  }
}
