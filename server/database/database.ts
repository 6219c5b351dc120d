import { AsyncLocalStorage } from "node:async_hooks";
import { chmodSync, closeSync, mkdirSync, openSync } from "node:fs";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { type Client, createClient, type InArgs } from "@libsql/client";
import { z } from "zod";
import { StartError } from "../errors";
import { type Migration, migrate } from "./migrate";

export interface Queries {
  /** The rows that a statement answers, checked: `select(z.object({ id: z.string() }), "SELECT id FROM …", [value])`. */
  select<T>(row: z.ZodType<T>, sql: string, args?: InArgs): Promise<T[]>;
  /** Runs a statement and tells how many rows it changed. */
  run(sql: string, args?: InArgs): Promise<number>;
}

export interface Database extends Queries {
  /** All or nothing. Inside, only the queries that `work` is given may be used. */
  transaction<T>(work: (queries: Queries) => Promise<T>): Promise<T>;
  close(): void;
}

export const databaseFileOf = (dataDir: string) => join(dataDir, "dorvik.db");

/** The file under the data folder, or the database server that `url` names. */
export async function openDatabase(
  dataDir: string,
  url: string | undefined,
  migrations: readonly Migration[],
): Promise<Database> {
  const file = databaseFileOf(dataDir);
  let client: Client | undefined;
  try {
    mkdirSync(dataDir, { recursive: true });
    if (!url) keepToOwner(file);
    client = createClient({ url: url ? checkAddress(url) : pathToFileURL(file).href, timeout: 10_000 });
    if (client.protocol === "file") await enterWriteAheadMode(client);
    await migrate(client, migrations);
    return new LibsqlDatabase(client);
  } catch (error) {
    client?.close();
    if (!(error instanceof Error) || error instanceof StartError) throw error;
    const reason = error.cause instanceof Error ? error.cause.message : error.message;
    throw new StartError(`${url ? "The database of DATABASE_URL" : file} can't be used: ${reason}`);
  }
}

/** It holds pupils' records. The files that the database makes beside it take over its rights. */
function keepToOwner(file: string): void {
  closeSync(openSync(file, "a", 0o600));
  chmodSync(file, 0o600);
}

/** Refuses here what the client would refuse in a message that repeats the whole address with its secrets. */
function checkAddress(url: string): string {
  if (!URL.canParse(url) || new URL(url).username)
    throw new StartError("DATABASE_URL must be an address like libsql://example.org?authToken=…");
  return url;
}

class LibsqlDatabase implements Database {
  readonly #client: Client;
  readonly #inTransaction = new AsyncLocalStorage<true>();
  #last: Promise<unknown> = Promise.resolve();

  constructor(client: Client) {
    this.#client = client;
  }

  select<T>(row: z.ZodType<T>, sql: string, args?: InArgs) {
    return this.#inTurn(() => queriesOf(this.#client).select(row, sql, args));
  }

  run(sql: string, args?: InArgs) {
    return this.#inTurn(() => queriesOf(this.#client).run(sql, args));
  }

  transaction<T>(work: (queries: Queries) => Promise<T>): Promise<T> {
    return this.#inTurn(async () => {
      const transaction = await this.#client.transaction("write");
      try {
        const result = await this.#inTransaction.run(true, () => work(queriesOf(transaction)));
        await transaction.commit();
        return result;
      } finally {
        transaction.close();
      }
    });
  }

  close() {
    this.#client.close();
  }

  /**
   * The embedded database waits for a lock without letting anything else run, so a second writer of this
   * process would keep the first from ever ending. A database server does its own waiting.
   */
  async #inTurn<T>(work: () => Promise<T>): Promise<T> {
    if (this.#inTransaction.getStore())
      throw new Error("Inside a transaction only the queries given to it may be used.");
    if (this.#client.protocol !== "file") return work();
    const result = this.#last.then(work);
    this.#last = result.catch(() => {});
    return result;
  }
}

function queriesOf(target: Pick<Client, "execute">): Queries {
  return {
    async select(row, sql, args) {
      const { rows } = await target.execute({ sql, args });
      return z.array(row).parse(rows);
    },
    async run(sql, args) {
      return (await target.execute({ sql, args })).rowsAffected;
    },
  };
}

/** Readers go on while one writes. The change needs the file for itself and doesn't wait, unlike everything after it. */
async function enterWriteAheadMode(client: Client) {
  for (let attempt = 1; ; attempt++) {
    try {
      await client.execute("PRAGMA journal_mode = WAL");
      return;
    } catch (error) {
      if (attempt === 50) throw error;
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
  }
}
