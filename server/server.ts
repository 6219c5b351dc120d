import { type AiProvider, writeTextThrough } from "./ai/write-text";
import { CALL_GROUPS, type CallGroup, createApp } from "./app";
import { callerNetwork, tellOfProxies } from "./caller-network";
import { publishOwnPlans } from "./content/own-plans";
import { openDatabase } from "./database/database";
import type { Migration } from "./database/migrate";
import { MIGRATIONS } from "./database/migrations";
import { openEncryption } from "./encryption";
import type { Services } from "./services";
import { Site } from "./site/site";
import { sendSmsThrough, writeSmsTo } from "./sms";
import { tellOfSetBack } from "./sync/sync-accounts";

export interface ServerOptions {
  dataDir: string;
  databaseUrl?: string;
  /** The key of what is encrypted in the database; without it one is made in the data folder. */
  dataKey?: string;
  /** Where sign-in codes go out by SMS; without it they land in a file of the data folder. */
  smsGatewayUrl?: string;
  /** Who writes the texts by the language model, and how many answers a day there are. */
  ai?: AiProvider & { dailyPerDevice: number; dailyTotal: number };
  /** How many of them stand before the server, each adding the address that it was called from to X-Forwarded-For. */
  reverseProxies?: number;
  /** The built application; without it the server answers calls only. */
  siteDir?: string;
  now?: () => number;
  calls?: readonly CallGroup[];
  migrations?: readonly Migration[];
  startWork?: readonly StartWork[];
}

/** Done at each start, before the first call is answered. All together may take half a second. */
type StartWork = (services: Services) => Promise<unknown>;
const START_WORK: readonly StartWork[] = [publishOwnPlans, noticeSetBack];

/**
 * Otherwise what was sent since the copy was made would stay on the device that has sent it. It comes last: its mark must
 * not take the room on a full disk that the others need.
 */
function noticeSetBack({ database, now }: Services): Promise<void> {
  return database.ifSetBack(() => tellOfSetBack(database, now()));
}

/** The server without its network address: what answers a request, and what must be closed at the end. */
export async function openServer(options: ServerOptions) {
  const site = options.siteDir === undefined ? undefined : new Site(options.siteDir);
  const { dataDir, databaseUrl, smsGatewayUrl, ai, reverseProxies = 0 } = options;
  const { now = Date.now, calls = CALL_GROUPS, migrations = MIGRATIONS } = options;
  const { startWork = START_WORK } = options;
  const database = await openDatabase(dataDir, databaseUrl, migrations);
  const fail = (error: unknown): never => {
    database.close();
    throw error;
  };
  const encryption = await openEncryption(database, options).catch(fail);
  const services: Services = {
    database,
    encryption,
    dataDir,
    now,
    sendSms: smsGatewayUrl ? sendSmsThrough(smsGatewayUrl) : writeSmsTo(dataDir),
    ai: ai && { ...ai, write: writeTextThrough(ai) },
    networkOf: (context) => callerNetwork(context, reverseProxies),
  };
  for (const work of startWork) await work(services).catch(fail);
  const { fetch } = createApp(services, calls, site);
  return { ...services, fetch: reverseProxies ? fetch : tellOfProxies(fetch), close: () => database.close() };
}
