import type { Queries } from "./database";

type Row = Record<string, string | number | null>;

/** Inserts many rows in one statement. One with the key of a stored row replaces what it names of that. */
export async function saveRows(
  queries: Queries,
  table: string,
  key: readonly string[],
  rows: readonly Row[],
) {
  const columns = Object.keys(rows[0] ?? {});
  if (columns.length === 0) return;
  const values = columns.map((column, index) =>
    rows.some((row) => typeof row[column] === "number")
      ? `CAST(value ->> ${index} AS BIGINT)`
      : `value ->> ${index}`,
  );
  const changes = columns
    .filter((column) => !key.includes(column))
    .map((name) => `${name} = excluded.${name}`);
  await queries.run(
    `INSERT INTO ${table} (${columns}) SELECT ${values} FROM json_each(?) WHERE true
      ON CONFLICT (${key}) DO UPDATE SET ${changes}`,
    [JSON.stringify(rows.map((row) => columns.map((column) => row[column])))],
  );
}
