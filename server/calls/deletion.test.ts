import { existsSync } from "node:fs";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { z } from "zod";
import { deleteAccount } from "../account-deletion";
import type { Database } from "../database/database";
import { backUp } from "../testing/backups";
import { operate } from "../testing/operate";
import { at, note } from "../testing/sync-changes";
import { isPostgres } from "../testing/test-database";
import { startTestServer } from "../testing/test-server";

const PHONE = "09121234567";
type Server = Awaited<ReturnType<typeof startTestServer>>;

const remove = (server: Server, token: string, confirm = "حذف") =>
  server.call("POST", "/account/delete", { token, body: { confirm } });
const push = (server: Server, token: string) => {
  const body = { batchId: "b1", deviceTime: at(0), changes: [note("یادداشت", 0, 0)] };
  return server.call("POST", "/sync/push", { token, body });
};
const codeOf = ({ answer }: { answer: { error?: { code: string } } }) => answer.error?.code;

test("the account goes with all that it held, once and only with the word", async () => {
  const server = await startTestServer();
  const { token: first } = await server.register();
  await server.signIn(first, PHONE);
  // Belongings that came along from an account without a number.
  const { token } = await server.register();
  await server.call("POST", "/feedback", { token, body: { message: "سلام" } });
  await operate(server, "message", "--title", "a", "--body", "b", "--reply-to", "1");
  await server.call("POST", "/messages/read", { token, body: { id: "1" } });
  await server.signIn(token, PHONE);
  await push(server, token);
  const { backupId } = (await backUp(server, token)).answer;
  const preview = async () => (await server.call("GET", "/account/deletion-preview", { token })).answer;
  expect(await preview()).toEqual({ syncRecords: 1, backups: 1, hasPhone: true });

  expect(codeOf(await remove(server, token, "پاک"))).toBe("confirmation_required");
  expect(await preview()).toMatchObject({ backups: 1 });
  expect(await remove(server, token)).toMatchObject({ status: 200, answer: {} });
  expect(codeOf(await remove(server, token))).toBe("already_deleted");
  expect(await preview()).toEqual({ syncRecords: 0, backups: 0, hasPhone: false });
  expect(existsSync(join(server.dataDir, "backups", backupId))).toBe(false);
});

test("the other phone learns of it, leaves nothing more on the server, and signs in to an account of its own", async () => {
  const server = await startTestServer();
  const { token } = await server.register();
  const { token: other } = await server.register();
  for (const device of [token, other]) await server.signIn(device, PHONE);
  await remove(server, token);
  await operate(server, "message", "--title", "a", "--body", "b");
  const before = await contentOf(server.database);

  server.advance(3_600_000);
  const call = (path: string, body: object) => server.call("POST", path, { token: other, body });
  expect(codeOf(await push(server, other))).toBe("account_deleted");
  expect(codeOf(await call("/backup/upload-url", {}))).toBe("account_deleted");
  expect(codeOf(await call("/account/teacher-name", { teacherName: "مریم" }))).toBe("account_deleted");
  expect(codeOf(await call("/ai/generate", {}))).toBe("account_deleted");
  expect((await server.call("GET", "/messages", { token: other })).answer).toEqual({ messages: [] });
  await call("/messages/read", {});
  expect(await contentOf(server.database)).toEqual(before);
  await call("/feedback", { kind: "bug", message: "سلام" });
  await call("/crash", { reports: [{ name: "Error" }] });
  const known = "SELECT account_id AS id FROM feedback UNION ALL SELECT device_id FROM crash_reports";
  expect(await server.database.select(z.unknown(), known)).toEqual([{ id: null }, { id: null }]);

  await server.signIn(other, PHONE);
  expect(codeOf(await push(server, other))).toBeUndefined();
  expect(codeOf(await push(server, token))).toBe("account_deleted");
});

test("a deletion that fails deletes nothing", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const server = await startTestServer();
  const { token } = await server.register();
  await backUp(server, token);
  await server.database.run("ALTER TABLE school_consents RENAME TO lost");
  expect(await remove(server, token)).toMatchObject({
    status: 500,
    answer: { error: { code: "deletion_failed" } },
  });
  await server.database.run("ALTER TABLE lost RENAME TO school_consents");
  expect((await server.call("GET", "/backup/status", { token })).answer.backups).toHaveLength(1);
  expect((await remove(server, token)).status).toBe(200);
});

// The tables are the same with PostgreSQL.
test.skipIf(isPostgres)("no table goes on naming a deleted account or one of its devices", async () => {
  const { database } = await startTestServer();
  const references = await database.select(
    z.object({ table: z.string(), column: z.string(), other: z.string(), key: z.string() }),
    `SELECT tables.name AS "table", "from" AS "column", "table" AS other, "to" AS "key"
      FROM sqlite_schema AS tables JOIN pragma_foreign_key_list(tables.name) WHERE type = 'table'`,
  );
  const filled = new Map<string, Record<string, string | number>>();

  /** Puts a row of the account "mine" into the table, and first into those that it names. */
  async function fill(table: string): Promise<Record<string, string | number>> {
    const columns = await database.select(
      z.object({ name: z.string(), type: z.string() }),
      "SELECT name, type FROM pragma_table_info(?)",
      [table],
    );
    const row = Object.fromEntries(columns.map(({ name, type }) => [name, type === "TEXT" ? "mine" : 1]));
    for (const { column, other, key } of references.filter((reference) => reference.table === table))
      row[column] = (filled.get(other) ?? (await fill(other)))[key] ?? "";
    const values = Object.values(row);
    await database.run(`INSERT INTO ${table} VALUES (${values.map(() => "?")})`, values);
    filled.set(table, row);
    return row;
  }
  const naming = references.filter(({ other }) => other === "accounts" || other === "devices");
  for (const { table } of naming) if (!filled.has(table)) await fill(table);
  await database.run("UPDATE accounts SET deleted_at = NULL");

  await database.transaction((queries) => deleteAccount(queries, "mine", 2));
  const left: string[] = [];
  for (const { table, column } of naming) {
    const rows = await database.select(z.unknown(), `SELECT 1 FROM ${table} WHERE ${column} IS NOT NULL`);
    if (rows.length > 0) left.push(`${table}.${column}`);
  }
  expect(left).toEqual(["devices.account_id"]);
});

/** Every row of every table, as text. */
async function contentOf(database: Database) {
  const tables = await database.select(
    z.object({ name: z.string() }),
    isPostgres
      ? "SELECT tablename AS name FROM pg_tables WHERE schemaname = current_schema()"
      : "SELECT name FROM sqlite_schema WHERE type = 'table'",
  );
  const content: Record<string, unknown[]> = {};
  for (const { name } of tables) content[name] = await database.select(z.unknown(), `SELECT * FROM ${name}`);
  return content;
}
