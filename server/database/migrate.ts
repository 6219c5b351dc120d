import type { Client } from "@libsql/client";
import { StartError } from "../errors";

export interface Migration {
  number: number;
  name: string;
  sql: string;
}

/**
 * Brings the schema up to date. Each migration and its mark are written in one transaction, which only one
 * process at a time can hold: whoever waited sees what the other has done, and a killed one leaves no half.
 */
export async function migrate(client: Client, migrations: readonly Migration[]) {
  while (await applyNext(client, migrations)) {}
}

async function applyNext(client: Client, migrations: readonly Migration[]): Promise<boolean> {
  const transaction = await client.transaction("write");
  try {
    await transaction.execute(
      "CREATE TABLE IF NOT EXISTS schema_migrations (number INTEGER PRIMARY KEY, name TEXT NOT NULL)",
    );
    const { rows } = await transaction.execute("SELECT max(number) AS number FROM schema_migrations");
    const applied = Number(rows[0]?.number ?? 0);
    if (applied > migrations.length)
      throw new StartError("The database was written by a newer version of this server.");

    const next = migrations[applied];
    if (next) {
      await transaction.executeMultiple(next.sql);
      await transaction.execute({
        sql: "INSERT INTO schema_migrations (number, name) VALUES (?, ?)",
        args: [next.number, next.name],
      });
    }
    await transaction.commit();
    return next !== undefined;
  } finally {
    transaction.close();
  }
}

/** The migrations of files named "0001-what-it-does.sql", in order. */
export function readMigrations(files: Record<string, string>): Migration[] {
  const migrations = Object.entries(files)
    .map(([path, sql]) => {
      const [, number = "", name = ""] = /(\d{4})-([^/]+)\.sql$/.exec(path) ?? [];
      return { number: Number(number), name, sql };
    })
    .sort((a, b) => a.number - b.number);
  migrations.forEach(({ number, name }, index) => {
    if (number !== index + 1)
      throw new Error(`Migration ${index + 1} is missing or there twice, before "${name}".`);
  });
  return migrations;
}
