import type { Hono } from "hono";
import { z } from "zod";
import { readBody } from "../body";
import type { Migration } from "../database/migrate";
import { MIGRATIONS } from "../database/migrations";
import type { Services } from "../services";

/** Where a killed server's data are. */
export interface Place {
  dataDir: string;
  databaseUrl?: string;
  dataKey: string;
}

export const SEEDS = 200_000;

/** After the server's own. The second takes long enough to be killed in the middle, and would leave twice the rows if it ran twice. */
export const NOTES_MIGRATIONS: Migration[] = [
  ...MIGRATIONS,
  {
    number: MIGRATIONS.length + 1,
    name: "notes",
    sql: "CREATE TABLE notes (id TEXT PRIMARY KEY); CREATE TABLE seeds (number INTEGER);",
  },
  {
    number: MIGRATIONS.length + 2,
    name: "seeds",
    sql: `INSERT INTO seeds WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ${SEEDS}) SELECT i FROM n;
      CREATE INDEX seeds_by_number ON seeds (number);`,
  },
];

/** Reads before it writes, as real calls do. */
export function noteCalls(api: Hono, { database }: Services) {
  api.post("/notes", async (context) => {
    const { id } = await readBody(context, z.object({ id: z.string() }));
    await database.transaction(async (queries) => {
      await queries.select(z.object({ id: z.string() }), "SELECT id FROM notes WHERE id = ?", [id]);
      await queries.run("INSERT INTO notes (id) VALUES (?)", [id]);
    });
    return context.json({});
  });
}
