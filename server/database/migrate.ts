import { z } from "zod";
import { StartError } from "../errors";
import type { Engine, Queries } from "./database";

export interface Migration {
  number: number;
  name: string;
  sql: string;
}

export interface SchemaChange extends Queries {
  /** Several statements, written for the embedded file. */
  runScript(sql: string): Promise<void>;
}

/**
 * Brings the schema up to date. Each migration and its mark are written in one transaction, which only one
 * process at a time can hold: whoever waited sees what the other has done, and a killed one leaves no half.
 */
export async function migrate(engine: Engine, migrations: readonly Migration[]) {
  while (await engine.changeSchema((change) => applyNext(change, migrations))) {}
}

const newest = z.object({ number: z.number().nullable() });

async function applyNext(change: SchemaChange, migrations: readonly Migration[]): Promise<boolean> {
  await change.runScript(
    "CREATE TABLE IF NOT EXISTS schema_migrations (number INTEGER PRIMARY KEY, name TEXT NOT NULL);",
  );
  const [last] = await change.select(newest, "SELECT max(number) AS number FROM schema_migrations");
  const applied = last?.number ?? 0;
  if (applied > migrations.length)
    throw new StartError("The database was written by a newer version of this server.");

  const next = migrations[applied];
  if (!next) return false;
  await change.runScript(next.sql);
  await change.run("INSERT INTO schema_migrations (number, name) VALUES (?, ?)", [next.number, next.name]);
  return true;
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
