import type { Database } from "./database/database";

/** What every group of calls may use. */
export interface Services {
  database: Database;
  /** The folder of the server's own files. */
  dataDir: string;
  /** Milliseconds since 1970; tests move it. */
  now: () => number;
}
