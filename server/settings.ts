import { resolve } from "node:path";
import { isDataKey } from "./encryption";
import { StartError } from "./errors";

/** What the environment says, checked. No message repeats an address: it may hold a password or a key. */
export function readSettings(environment: NodeJS.ProcessEnv = process.env) {
  const { PORT, DATA_DIR, DATABASE_URL, DATA_KEY, SMS_GATEWAY_URL, REVERSE_PROXIES } = environment;
  return {
    port: wholeNumber("PORT", PORT || "3000", 65_535),
    dataDir: resolve(DATA_DIR || "data"),
    databaseUrl: DATABASE_URL || undefined,
    dataKey: DATA_KEY ? key("DATA_KEY", DATA_KEY) : undefined,
    smsGatewayUrl: SMS_GATEWAY_URL ? webAddress("SMS_GATEWAY_URL", SMS_GATEWAY_URL) : undefined,
    reverseProxies: wholeNumber("REVERSE_PROXIES", REVERSE_PROXIES || "0", 10),
  };
}

function wholeNumber(name: string, text: string, max: number): number {
  if (/^\d+$/.test(text) && Number(text) <= max) return Number(text);
  throw new StartError(`${name} must be a number up to ${max}, not "${text}".`);
}

function key(name: string, text: string): string {
  if (isDataKey(text)) return text;
  throw new StartError(`${name} must have 64 hexadecimal digits, as \`openssl rand -hex 32\` makes them.`);
}

function webAddress(name: string, text: string): string {
  if (isWebAddress(text)) return text;
  throw new StartError(`${name} must be an address like https://sms.example.org/send?key=…`);
}

/** Names and passwords before the host are refused: nothing that opens the address would send them. */
export function isWebAddress(text: string): boolean {
  if (!URL.canParse(text)) return false;
  const { protocol, username, password } = new URL(text);
  return /^https?:$/.test(protocol) && !username && !password;
}
