import type { Context } from "hono";
import type { WriteText } from "./ai/write-text";
import type { Database } from "./database/database";
import type { Encryption } from "./encryption";
import type { SendSms } from "./sms";

/** What every group of calls may use. */
export interface Services {
  database: Database;
  encryption: Encryption;
  /** The folder of the server's own files. */
  dataDir: string;
  /** Milliseconds since 1970; tests move it. */
  now: () => number;
  sendSms: SendSms;
  /** Without a provider nobody writes texts. */
  ai?: { write: WriteText; dailyPerDevice: number; dailyTotal: number };
  /** The network that a call comes from, for limits. */
  networkOf: (context: Context) => string;
}
