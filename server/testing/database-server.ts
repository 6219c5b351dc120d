import { randomUUID } from "node:crypto";
import { createClient, type InValue, type ResultSet, type Transaction } from "@libsql/client";
import { Hono } from "hono";
import { onTestFinished } from "vitest";
import { listen } from "../listen";

type Value =
  | { type: "null" }
  | { type: "integer" | "float" | "text"; value: string | number }
  | { type: "blob"; base64: string };
type Condition = { type: "ok"; step: number } | { type: "not"; cond: Condition };
interface Statement {
  sql?: string;
  sql_id?: number;
  args?: Value[];
}
type Request =
  | { type: "execute"; stmt: Statement }
  | { type: "batch"; batch: { steps: { stmt: Statement; condition?: Condition }[] } }
  | { type: "sequence"; sql: string }
  | { type: "store_sql"; sql_id: number; sql: string }
  | { type: "close_sql" | "close" };

/**
 * A database server for one test, over an embedded file: as much of the client's protocol as our calls use.
 * Gives its address with a token, without which it answers nothing.
 */
export async function startDatabaseServer(folder: string): Promise<string> {
  const database = createClient({ url: `file:${folder}/of-the-database-server.db` });
  const streams = new Map<string, Stream>();

  /** What one client does in a row; it lives on between requests while a transaction is open. */
  class Stream {
    readonly #texts = new Map<number, string>();
    #transaction?: Transaction;

    async answer(request: Request) {
      if (request.type === "execute") return { result: await this.#execute(request.stmt) };
      if (request.type === "batch") return { result: await this.#batch(request.batch.steps) };
      if (request.type === "sequence") await (this.#transaction ?? database).executeMultiple(request.sql);
      if (request.type === "store_sql") this.#texts.set(request.sql_id, request.sql);
      if (request.type === "close") this.#transaction?.close();
      return {};
    }

    async #batch(steps: { stmt: Statement; condition?: Condition }[]) {
      const results: unknown[] = [];
      const errors: unknown[] = [];
      const holds = (condition: Condition): boolean =>
        condition.type === "not" ? !holds(condition.cond) : Boolean(results[condition.step]);
      for (const { stmt, condition } of steps) {
        const isWanted = !condition || holds(condition);
        const [result, error] = isWanted ? await settle(this.#execute(stmt)) : [null, null];
        results.push(result);
        errors.push(error);
      }
      return { step_results: results, step_errors: errors };
    }

    async #execute({ sql = this.#texts.get(0) ?? "", sql_id, args = [] }: Statement) {
      const text = sql_id === undefined ? sql : (this.#texts.get(sql_id) ?? "");
      if (text.startsWith("BEGIN")) this.#transaction = await database.transaction("write");
      else if (text === "COMMIT") await this.#transaction?.commit();
      else if (text === "ROLLBACK") await this.#transaction?.rollback();
      else
        return encode(await (this.#transaction ?? database).execute({ sql: text, args: args.map(decode) }));
      return encode();
    }
  }

  const app = new Hono().post("/v2/pipeline", async (context) => {
    if (context.req.header("Authorization") !== "Bearer database-token") return context.body(null, 401);
    const { baton = randomUUID(), requests }: { baton?: string; requests: Request[] } =
      await context.req.json();
    const stream = streams.get(baton) ?? new Stream();
    streams.set(baton, stream);
    const results = [];
    for (const request of requests) {
      const [response, error] = await settle(stream.answer(request));
      results.push(
        error ? { type: "error", error } : { type: "ok", response: { type: request.type, ...response } },
      );
    }
    return context.json({ baton, results });
  });
  const network = await listen(app.fetch, 0, "127.0.0.1");
  onTestFinished(async () => {
    await network.close();
    database.close();
  });
  return `http://127.0.0.1:${network.port}?authToken=database-token`;
}

async function settle<T>(work: Promise<T>): Promise<[T, null] | [null, { message: string; code: string }]> {
  try {
    return [await work, null];
  } catch (error) {
    return [null, { message: String(error), code: "SQLITE_ERROR" }];
  }
}

function decode(value: Value): InValue {
  if (value.type === "null") return null;
  if (value.type === "blob") return Buffer.from(value.base64, "base64");
  return value.type === "text" ? String(value.value) : Number(value.value);
}

function encode(result?: ResultSet) {
  const rows = result?.rows.map((row) =>
    result.columns.map((_, index) => {
      const value = row[index];
      if (value === null || value === undefined) return { type: "null" };
      if (value instanceof ArrayBuffer)
        return { type: "blob", base64: Buffer.from(value).toString("base64") };
      return typeof value === "number" ? { type: "float", value } : { type: "text", value: String(value) };
    }),
  );
  return {
    cols: result?.columns.map((name) => ({ name })) ?? [],
    rows: rows ?? [],
    affected_row_count: result?.rowsAffected ?? 0,
  };
}
