import { CALL_GROUPS, type CallGroup, createApp } from "./app";
import { callerNetwork } from "./caller-network";
import { openDatabase } from "./database/database";
import type { Migration } from "./database/migrate";
import { MIGRATIONS } from "./database/migrations";
import type { Services } from "./services";
import { Site } from "./site/site";
import { sendSmsThrough, writeSmsTo } from "./sms";

export interface ServerOptions {
  dataDir: string;
  databaseUrl?: string;
  /** Where sign-in codes go out by SMS; without it they land in a file of the data folder. */
  smsGatewayUrl?: string;
  /** How many of them stand before the server, each adding the address that it was called from to X-Forwarded-For. */
  reverseProxies?: number;
  /** The built application; without it the server answers calls only. */
  siteDir?: string;
  now?: () => number;
  calls?: readonly CallGroup[];
  migrations?: readonly Migration[];
}

/** The server without its network address: what answers a request, and what must be closed at the end. */
export async function openServer(options: ServerOptions) {
  const site = options.siteDir === undefined ? undefined : new Site(options.siteDir);
  const { dataDir, databaseUrl, smsGatewayUrl, reverseProxies = 0 } = options;
  const { now = Date.now, calls = CALL_GROUPS, migrations = MIGRATIONS } = options;
  const database = await openDatabase(dataDir, databaseUrl, migrations);
  const services: Services = {
    database,
    dataDir,
    now,
    sendSms: smsGatewayUrl ? sendSmsThrough(smsGatewayUrl) : writeSmsTo(dataDir),
    networkOf: (context) => callerNetwork(context, reverseProxies),
  };
  return { ...services, fetch: createApp(services, calls, site).fetch, close: () => database.close() };
}
