import { resolve } from "node:path";
import { isDataKey } from "./encryption";
import { StartError } from "./errors";
import type { Port } from "./listen";

/** What the environment says, checked. No message repeats an address: it may hold a password or a key. */
export function readSettings(environment: NodeJS.ProcessEnv = process.env) {
  const { PORT, LISTEN_HOST, DATA_DIR, DATABASE_URL, DATA_KEY, SMS_GATEWAY_URL, REVERSE_PROXIES } =
    environment;
  return {
    port: heldSocket(environment) ?? wholeNumber("PORT", PORT || "3000", 65_535),
    listenHost: LISTEN_HOST || undefined,
    dataDir: resolve(DATA_DIR || "data"),
    databaseUrl: DATABASE_URL ? databaseAddress(DATABASE_URL) : undefined,
    dataKey: DATA_KEY ? key("DATA_KEY", DATA_KEY) : undefined,
    smsGatewayUrl: SMS_GATEWAY_URL ? webAddress("SMS_GATEWAY_URL", SMS_GATEWAY_URL) : undefined,
    reverseProxies: wholeNumber("REVERSE_PROXIES", REVERSE_PROXIES || "0", 10),
    ai: environment.AI_URL ? readAiSettings(environment.AI_URL, environment) : undefined,
  };
}

/**
 * systemd can hold the ports of a service, so that calls wait while it restarts. It hands them over as open files, the
 * first of which is number 3.
 */
function heldSocket({ LISTEN_PID, LISTEN_FDS }: NodeJS.ProcessEnv): Port | undefined {
  if (LISTEN_PID !== String(process.pid)) return undefined;
  if (LISTEN_FDS === "2") return { fd: 3 };
  throw new StartError(
    "The socket unit must have two ports: ListenStream for the application and its media.",
  );
}

/** Where the data are, as an operator may read it: without the password. */
export function placeOf({ dataDir, databaseUrl }: { dataDir: string; databaseUrl?: string }): string {
  if (!databaseUrl) return dataDir;
  const { hostname, pathname } = new URL(databaseUrl);
  return `the database ${pathname.slice(1)} at ${decodeURIComponent(hostname)}, and ${dataDir}`;
}

function readAiSettings(url: string, environment: NodeJS.ProcessEnv) {
  const { AI_MODEL, AI_KEY, AI_TIMEOUT, AI_DAILY_PER_DEVICE, AI_DAILY_TOTAL } = environment;
  if (!AI_MODEL) throw new StartError("AI_MODEL must name a model of the provider at AI_URL.");
  // An error about a bad header would repeat the key.
  if (AI_KEY && !/^[!-~]+$/.test(AI_KEY)) throw new StartError("AI_KEY must be one word of Latin signs.");
  return {
    url: webAddress("AI_URL", url),
    model: AI_MODEL,
    key: AI_KEY || undefined,
    patience: 1000 * wholeNumber("AI_TIMEOUT", AI_TIMEOUT || "40", 40, 1),
    dailyPerDevice: wholeNumber("AI_DAILY_PER_DEVICE", AI_DAILY_PER_DEVICE || "30", 1_000_000),
    dailyTotal: wholeNumber("AI_DAILY_TOTAL", AI_DAILY_TOTAL || "1000", 1_000_000),
  };
}

function wholeNumber(name: string, text: string, max: number, min = 0): number {
  if (/^\d+$/.test(text) && Number(text) >= min && Number(text) <= max) return Number(text);
  throw new StartError(`${name} must be a number from ${min} to ${max}, not "${text}".`);
}

function key(name: string, text: string): string {
  if (isDataKey(text)) return text;
  throw new StartError(`${name} must have 64 hexadecimal digits, as \`openssl rand -hex 32\` makes them.`);
}

function databaseAddress(text: string): string {
  if (/^postgres(ql)?:\/\//.test(text) && URL.canParse(text)) return text;
  throw new StartError("DATABASE_URL must be an address like postgres://name:password@example.org/dorvik");
}

function webAddress(name: string, text: string): string {
  if (isWebAddress(text)) return text;
  throw new StartError(
    `${name} must be an address that begins with https:// or http://, without a name and password.`,
  );
}

/** Names and passwords before the host are refused: nothing that opens the address would send them. */
export function isWebAddress(text: string): boolean {
  if (!URL.canParse(text)) return false;
  const { protocol, username, password } = new URL(text);
  return /^https?:$/.test(protocol) && !username && !password;
}
