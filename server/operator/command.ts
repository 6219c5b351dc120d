import type { Database } from "../database/database";
import type { Encryption } from "../encryption";

/** What a command works on: the data of the running server. */
interface Operated {
  database: Database;
  encryption: Encryption;
  dataDir: string;
  now: number;
}

/** Does its work and gives what to print. */
export type Command = (operated: Operated) => Promise<string>;

/** One file for each. */
export interface OperatorCommand {
  name: string;
  /** Its lines in the explanation of all commands. */
  help: string;
  /** Checks everything that was typed before any data is touched. What needs no data is answered at once. */
  read(args: string[]): Command | string;
}
