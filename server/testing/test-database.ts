import { randomUUID } from "node:crypto";
import pg from "pg";
import { inject, onTestFinished } from "vitest";

/** Whether the test runs on PostgreSQL. All tests of the server also run on the embedded file. */
export const isPostgres = inject("postgres") !== undefined;

/** The address of an empty database for one test; none where it runs on the embedded file. */
export async function emptyDatabase(): Promise<string | undefined> {
  const address = inject("postgres");
  if (!address) return undefined;
  const schema = `test_${randomUUID().replaceAll("-", "")}`;
  const run = async (sql: string) => {
    const client = new pg.Client(address);
    await client.connect();
    await client.query(sql);
    await client.end();
  };
  await run(`CREATE SCHEMA ${schema}`);
  onTestFinished(() => run(`DROP SCHEMA ${schema} CASCADE`));
  return `${address}?options=${encodeURIComponent(`-c search_path=${schema}`)}`;
}
