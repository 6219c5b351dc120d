import { join } from "node:path";
import type { z } from "zod";
import { StartError } from "../errors";
import { openFile } from "./file-database";
import { type Migration, migrate, type SchemaChange } from "./migrate";
import { openPostgres } from "./postgres-database";

export type Value = string | number | Uint8Array | null;

export interface Queries {
  /** The rows that a statement answers, checked: `select(z.object({ id: z.string() }), "SELECT id FROM …", [value])`. */
  select<T>(row: z.ZodType<T>, sql: string, args?: readonly Value[]): Promise<T[]>;
  /** Runs a statement and tells how many rows it changed. */
  run(sql: string, args?: readonly Value[]): Promise<number>;
}

/**
 * "serializable": as if it had the database for itself. "repeatable read" costs less and suits what always writes the
 * one row that all its rivals write too: of two at once, one is run again.
 */
export type Isolation = "serializable" | "repeatable read";

export interface Database extends Queries {
  /**
   * All or nothing. Inside, only the queries that `work` is given may be used, and nothing else may be done: when
   * others were faster, it is run again.
   */
  transaction<T>(work: (queries: Queries) => Promise<T>, isolation?: Isolation): Promise<T>;
  /** What is wrong with the embedded file; undefined when it is sound. PostgreSQL watches over its own. */
  findDamage(): Promise<string | undefined>;
  /**
   * For the server's start: does the work if somebody has put an earlier copy in the place of the embedded file. That of
   * PostgreSQL can't be told.
   */
  ifSetBack(work: () => Promise<unknown>): Promise<void>;
  /** Takes into the embedded file what lies beside it, where deleted rows stay readable. PostgreSQL does so by itself. */
  settle(): Promise<void>;
  close(): void;
}

/** What an engine offers besides, for migrations. */
export interface Engine extends Database {
  /** A transaction that no other process can be in at the same time. */
  changeSchema<T>(work: (change: SchemaChange) => Promise<T>): Promise<T>;
}

export const databaseFileOf = (dataDir: string) => join(dataDir, "dorvik.db");

/** The file under the data folder, or the PostgreSQL that `url` names. Both take the same SQL. */
export async function openDatabase(
  dataDir: string,
  url: string | undefined,
  migrations: readonly Migration[],
): Promise<Database> {
  let engine: Engine | undefined;
  try {
    engine = url ? openPostgres(url) : await openFile(databaseFileOf(dataDir));
    await migrate(engine, migrations);
    return engine;
  } catch (error) {
    engine?.close();
    if (!(error instanceof Error) || error instanceof StartError) throw error;
    const place = url ? "The database of DATABASE_URL" : databaseFileOf(dataDir);
    throw new StartError(`${place} can't be used: ${reasonOf(error)}`);
  }
}

/** A host with several addresses fails once for each. */
function reasonOf(error: Error): string {
  const [first] = error instanceof AggregateError ? error.errors : [];
  return first instanceof Error ? first.message : error.message;
}
