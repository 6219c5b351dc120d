import { CALL_GROUPS, type CallGroup, createApp } from "./app";
import { openDatabase } from "./database/database";
import type { Migration } from "./database/migrate";
import { MIGRATIONS } from "./database/migrations";
import type { Services } from "./services";
import { Site } from "./site/site";

export interface ServerOptions {
  dataDir: string;
  databaseUrl?: string;
  /** The built application; without it the server answers calls only. */
  siteDir?: string;
  now?: () => number;
  calls?: readonly CallGroup[];
  migrations?: readonly Migration[];
}

/** The server without its network address: what answers a request, and what must be closed at the end. */
export async function openServer(options: ServerOptions) {
  const site = options.siteDir === undefined ? undefined : new Site(options.siteDir);
  const { dataDir, databaseUrl, now = Date.now, calls = CALL_GROUPS, migrations = MIGRATIONS } = options;
  const database = await openDatabase(dataDir, databaseUrl, migrations);
  const services: Services = { database, dataDir, now };
  return { ...services, fetch: createApp(services, calls, site).fetch, close: () => database.close() };
}
