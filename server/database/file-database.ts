import { AsyncLocalStorage } from "node:async_hooks";
import { randomInt } from "node:crypto";
import {
  chmodSync,
  chownSync,
  closeSync,
  existsSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { dirname } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import Connection from "libsql";
import { z } from "zod";
import type { Engine, Queries, Value } from "./database";
import type { SchemaChange } from "./migrate";

/** How long a writer waits for another process. */
const PATIENCE = 10_000;

/** The mark of a database that was set back to a copy, until the server has noticed it. No mark file holds it. */
const SET_BACK = 1;

/** The embedded database. */
export async function openFile(file: string): Promise<Engine> {
  mkdirSync(dirname(file), { recursive: true });
  keepToOwner(file);
  const connection = new Connection(file, { timeout: PATIENCE });
  // What a teacher has deleted must not stay readable in the file.
  connection.exec("PRAGMA secure_delete = ON");
  if (isVacuumCopy(connection)) connection.exec(`PRAGMA application_id = ${SET_BACK}`);
  await enterWriteAheadMode(connection);
  return new FileDatabase(connection, file);
}

/** It holds pupils' records. The files that the database makes beside it take over its rights. */
function keepToOwner(file: string): void {
  closeSync(openSync(file, "a", 0o600));
  chmodSync(file, 0o600);
}

/** Only the server's own file is in write-ahead mode, in which `VACUUM INTO` leaves none. A new one is still empty. */
function isVacuumCopy(connection: Connection.Database): boolean {
  const [file] = z
    .array(z.object({ journal_mode: z.string(), page_count: z.number() }))
    .parse(connection.prepare("SELECT * FROM pragma_journal_mode, pragma_page_count").all());
  return file?.journal_mode !== "wal" && file?.page_count !== 0;
}

/** Readers go on while one writes. The change needs the file for itself and doesn't wait, unlike everything after it. */
async function enterWriteAheadMode(connection: Connection.Database) {
  for (let attempt = 1; ; attempt++) {
    try {
      connection.exec("PRAGMA journal_mode = WAL");
      return;
    } catch (error) {
      if (attempt === 50) throw error;
      await wait(100);
    }
  }
}

const integrity = z.object({ integrity_check: z.string() });
const mark = z.object({ application_id: z.number() });

class FileDatabase implements Engine {
  readonly #connection: Connection.Database;
  readonly #file: string;
  readonly #queries: Queries;
  readonly #inTransaction = new AsyncLocalStorage<true>();
  /** Holds the same number as the database. A copy bears an earlier one. */
  readonly #markFile: string;
  #isMarked = false;
  #last: Promise<unknown> = Promise.resolve();

  constructor(connection: Connection.Database, file: string) {
    this.#connection = connection;
    this.#file = file;
    this.#markFile = `${file}-mark`;
    this.#queries = queriesOf(connection);
  }

  select<T>(row: z.ZodType<T>, sql: string, args?: readonly Value[]) {
    return this.#inTurn(() => this.#queries.select(row, sql, args));
  }

  run(sql: string, args?: readonly Value[]) {
    return this.#inTurn(() => this.#queries.run(sql, args));
  }

  transaction<T>(work: (queries: Queries) => Promise<T>): Promise<T> {
    return this.#inTurn(async () => {
      this.#connection.exec("BEGIN IMMEDIATE");
      try {
        const result = await this.#inTransaction.run(true, () => work(this.#queries));
        this.#connection.exec("COMMIT");
        return result;
      } finally {
        if (this.#connection.inTransaction) this.#connection.exec("ROLLBACK");
      }
    });
  }

  changeSchema<T>(work: (change: SchemaChange) => Promise<T>): Promise<T> {
    const runScript = async (sql: string) => void this.#connection.exec(sql);
    return this.transaction((queries) => work({ ...queries, runScript }));
  }

  async findDamage() {
    const [first] = await this.select(integrity, "PRAGMA integrity_check(1)");
    return first?.integrity_check === "ok" ? undefined : first?.integrity_check;
  }

  async ifSetBack(work: () => Promise<unknown>) {
    const [{ application_id: found } = { application_id: 0 }] = await this.select(
      mark,
      "PRAGMA application_id",
    );
    const left = existsSync(this.#markFile) ? readFileSync(this.#markFile, "utf8") : "0";
    if (String(found) !== left) await work();
    await this.#inTurn(async () => this.#markAnew());
    this.#isMarked = true;
  }

  settle() {
    return this.#inTurn(async () => this.#takeInChanges());
  }

  close() {
    // A copy that was made meanwhile must differ from what is left now.
    if (this.#isMarked) this.#markAnew();
    try {
      // The newest changes lie beside the file until then, and whoever copies it alone would lose them.
      this.#takeInChanges();
    } catch {
      // On a full disk, for one. They stay where they are, and the next start finds them there.
    }
    this.#connection.close();
  }

  /** On a full disk both keep the number that they have, and the server runs all the same. */
  #markAnew() {
    const next = randomInt(SET_BACK + 1, 2 ** 31);
    const prepared = `${this.#markFile}-new`;
    try {
      writeFileSync(prepared, String(next), { mode: 0o600 });
      // Root, who starts the server by hand, would leave a file that keeps the service from starting.
      chownSync(prepared, statSync(this.#file).uid, -1);
      this.#connection.exec(`PRAGMA application_id = ${next}`);
      renameSync(prepared, this.#markFile);
    } catch {
      rmSync(prepared, { force: true });
    }
  }

  /** As far as nobody reads: whoever makes a copy would hold up everything else for as long as a writer may wait. */
  #takeInChanges() {
    this.#connection.exec("PRAGMA busy_timeout = 0");
    try {
      this.#connection.exec("PRAGMA wal_checkpoint(TRUNCATE)");
    } finally {
      this.#connection.exec(`PRAGMA busy_timeout = ${PATIENCE}`);
    }
  }

  /**
   * The connection waits for a lock without letting anything else run, so a second writer of this process would keep
   * the first from ever ending.
   */
  async #inTurn<T>(work: () => Promise<T>): Promise<T> {
    if (this.#inTransaction.getStore())
      throw new Error("Inside a transaction only the queries given to it may be used.");
    const result = this.#last.then(work);
    this.#last = result.catch(() => {});
    return result;
  }
}

function queriesOf(connection: Connection.Database): Queries {
  // To prepare a text takes as long as to run it.
  const statements = new Map<string, Connection.Statement>();
  const prepare = (sql: string) => {
    const statement = statements.get(sql) ?? connection.prepare(sql);
    statements.set(sql, statement);
    return statement;
  };
  return {
    select: async (row, sql, args = []) => z.array(row).parse(prepare(sql).all(args)),
    run: async (sql, args = []) => prepare(sql).run(args).changes,
  };
}
