import { readMigrations } from "./migrate";

/** Every file of the folder migrations/, named "0001-what-it-does.sql". One that a server has run is never changed again. */
export const MIGRATIONS = readMigrations(
  import.meta.glob<string>("./migrations/*.sql", { query: "?raw", import: "default", eager: true }),
);
