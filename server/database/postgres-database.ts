import { AsyncLocalStorage } from "node:async_hooks";
import { setTimeout as wait } from "node:timers/promises";
import pg from "pg";
import { z } from "zod";
import type { Engine, Isolation, Queries, Value } from "./database";
import type { SchemaChange } from "./migrate";
import { cleanValues, translateMigration, translateQuery } from "./postgres-sql";

const CONNECTIONS = 10;
/** For a free connection, or a new one. */
const LONGEST_WAIT = 30_000;
/** As long as the embedded file waits for its lock. */
const PATIENCE = 10_000;
/** A machine that was switched off never says that its connections are lost. */
const LONGEST_QUERY = 60_000;
const LONGEST_MIGRATION = 24 * 60 * 60_000;

/** Two transactions met, or two equal inserts: whoever comes second starts again. */
const CONFLICTS = ["40001", "40P01", "23505"];

export function openPostgres(connectionString: string): Engine {
  const pool = new pg.Pool({
    connectionString,
    max: CONNECTIONS,
    connectionTimeoutMillis: LONGEST_WAIT,
    query_timeout: LONGEST_QUERY,
    keepAlive: true,
    types: { getTypeParser },
  });
  // A lost connection fails its query. Told here only, it would end the process.
  pool.on("error", () => {}).on("connect", (client) => client.on("error", () => {}));
  return new PostgresDatabase(pool);
}

class PostgresDatabase implements Engine {
  readonly #pool: pg.Pool;
  readonly #inTransaction = new AsyncLocalStorage<true>();
  #lastRepeated: Promise<unknown> = Promise.resolve();

  constructor(pool: pg.Pool) {
    this.#pool = pool;
  }

  async select<T>(row: z.ZodType<T>, sql: string, args?: readonly Value[]) {
    this.#refuseInside();
    return queriesOf(this.#pool).select(row, sql, args);
  }

  run(sql: string, args?: readonly Value[]) {
    return this.transaction((queries) => queries.run(sql, args));
  }

  async transaction<T>(work: (queries: Queries) => Promise<T>, isolation: Isolation = "serializable") {
    this.#refuseInside();
    const attempt = () =>
      this.#attempt(`BEGIN ISOLATION LEVEL ${isolation}`, (client) => work(queriesOf(client)));
    try {
      return await attempt();
    } catch (error) {
      if (!isConflict(error)) throw error;
    }
    // One after the other: all at once they would go on disturbing each other.
    const result = this.#lastRepeated.then(() => repeat(attempt));
    this.#lastRepeated = result.catch(() => {});
    return result;
  }

  changeSchema<T>(work: (change: SchemaChange) => Promise<T>): Promise<T> {
    return this.#attempt("BEGIN", async (client) => {
      const run = (text: string) =>
        client.query({ text, query_timeout: LONGEST_MIGRATION } as pg.QueryConfig);
      // Given back at the transaction's end. What comes next sees what the others have done before it.
      await run("SELECT pg_advisory_xact_lock(hashtext('migrations of ' || current_schema()))");
      const runScript = async (sql: string) => void (await run(translateMigration(sql)));
      return work({ ...queriesOf(client), runScript });
    });
  }

  async ifSetBack() {}

  async settle() {}

  async findDamage() {
    return undefined;
  }

  close() {
    this.#pool.end().catch(() => {});
  }

  async #attempt<T>(begin: string, work: (client: pg.PoolClient) => Promise<T>): Promise<T> {
    const client = await this.#pool.connect();
    try {
      await client.query(begin);
      const result = await this.#inTransaction.run(true, () => work(client));
      await client.query("COMMIT");
      client.release();
      return result;
    } catch (error) {
      // A connection that can't even do that is given up.
      await client.query("ROLLBACK").then(
        () => client.release(),
        () => client.release(true),
      );
      throw error;
    }
  }

  #refuseInside() {
    if (this.#inTransaction.getStore())
      throw new Error("Inside a transaction only the queries given to it may be used.");
  }
}

const isConflict = (error: unknown) =>
  error instanceof pg.DatabaseError && CONFLICTS.includes(error.code ?? "");

/** Of a machine that is switched off, some networks forget the name as well. */
const OUTAGES = new Set([
  ...["57P01", "57P02", "57P03"],
  ...["ECONNREFUSED", "ECONNRESET", "EPIPE", "EHOSTUNREACH", "ENETUNREACH", "ETIMEDOUT"],
  ...["EAI_AGAIN", "ENOTFOUND"],
]);

/** PostgreSQL has gone, or is just starting: the same call may succeed in a moment. */
export function isOutage(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  const isUnreached = /^Connection terminated|^timeout exceeded when trying to connect/.test(error.message);
  return isUnreached || ("code" in error && OUTAGES.has(String(error.code)));
}

/** Other processes may still come between. */
async function repeat<T>(attempt: () => Promise<T>): Promise<T> {
  const end = performance.now() + PATIENCE;
  for (;;) {
    try {
      return await attempt();
    } catch (error) {
      if (!isConflict(error) || performance.now() > end) throw error;
      await wait(Math.random() * 20);
    }
  }
}

function queriesOf(target: pg.Pool | pg.PoolClient): Queries {
  const execute = (sql: string, args: readonly Value[] = []) => {
    const query = translateQuery(sql);
    return target.query(query.text, cleanValues(query, args));
  };
  return {
    select: async (row, sql, args) => z.array(row).parse((await execute(sql, args)).rows),
    run: async (sql, args) => (await execute(sql, args)).rowCount ?? 0,
  };
}

/** Answers come in the types that the embedded file gives. */
const PARSERS = new Map<number, (text: string) => unknown>([
  [pg.types.builtins.INT8, Number],
  [pg.types.builtins.NUMERIC, Number],
  [pg.types.builtins.BOOL, (text) => Number(text === "t")],
  [pg.types.builtins.BYTEA, (text) => new Uint8Array(Buffer.from(text.slice(2), "hex")).buffer],
]);

function getTypeParser(type: number, format?: "text" | "binary") {
  return PARSERS.get(type) ?? pg.types.getTypeParser(type, format);
}
