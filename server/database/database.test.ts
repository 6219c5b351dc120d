import { expect, test } from "vitest";
import { z } from "zod";
import { startDatabaseServer } from "../testing/database-server";
import { temporaryFolder } from "../testing/test-server";
import { openDatabase } from "./database";
import { type Migration, readMigrations } from "./migrate";

const first: Migration = {
  number: 1,
  name: "notes",
  sql: "CREATE TABLE notes (id INTEGER PRIMARY KEY, text TEXT);",
};
const second: Migration = { number: 2, name: "greeting", sql: "INSERT INTO notes VALUES (1, 'سلام; کلاس');" };
const broken: Migration = { number: 3, name: "broken", sql: "DROP TABLE notes; CREATE nonsense;" };
const note = z.object({ id: z.number(), text: z.string().nullable() });

const places = [
  ["the embedded file", async () => undefined],
  ["a database server", startDatabaseServer],
] as const;

test.each(places)("%s goes through each migration once, and none by half", async (_, start) => {
  const folder = temporaryFolder();
  const url = await start(folder);
  const open = (...migrations: Migration[]) => openDatabase(folder, url, migrations);

  (await open(first)).close();
  (await open(first, second)).close();
  await expect(open(first, second, broken)).rejects.toThrow(/can't be used: .*nonsense/);
  await expect(open(first)).rejects.toThrow("newer version");

  const database = await open(first, second);
  expect(await database.select(note, "SELECT * FROM notes")).toEqual([{ id: 1, text: "سلام; کلاس" }]);
  database.close();
});

test.each(places)("a transaction in %s is kept whole or not at all", async (_, start) => {
  const folder = temporaryFolder();
  const database = await openDatabase(folder, await start(folder), [first]);
  const add = (id: number, text: string | null) =>
    database.transaction(async (queries) => {
      await queries.run("INSERT INTO notes VALUES (?, ?)", [id, text]);
      if (text === null) throw new Error("changed its mind");
      return queries.run("UPDATE notes SET text = text || '!'");
    });

  expect(await add(1, "one")).toBe(1);
  await expect(add(2, null)).rejects.toThrow("changed its mind");
  expect(await database.select(note, "SELECT * FROM notes")).toEqual([{ id: 1, text: "one!" }]);
  database.close();
});

test("callers that change the same row at once wait for each other", async () => {
  const database = await openDatabase(temporaryFolder(), undefined, [first, second]);
  const count = z.object({ count: z.number() });
  await Promise.all(
    Array.from({ length: 50 }, () =>
      database.transaction(async (queries) => {
        const [row] = await queries.select(count, "SELECT length(text) AS count FROM notes");
        await new Promise((resolve) => setTimeout(resolve));
        await queries.run("UPDATE notes SET text = ?", ["a".repeat((row?.count ?? 0) + 1)]);
      }),
    ),
  );
  const rows = await database.select(count, "SELECT length(text) AS count FROM notes");
  expect(rows).toEqual([{ count: "سلام; کلاس".length + 50 }]);
  database.close();
});

test("using the database itself inside its transaction fails instead of waiting for ever", async () => {
  const database = await openDatabase(temporaryFolder(), undefined, [first]);
  await expect(database.transaction(() => database.run("DELETE FROM notes"))).rejects.toThrow(
    "Inside a transaction",
  );
  expect(await database.run("DELETE FROM notes")).toBe(0);
  database.close();
});

test.each([
  ["not an address", "secret word"],
  ["an address with a password", "http://name:secret@example.org"],
])("%s is refused without repeating it", async (_, url) => {
  const failure = await openDatabase(temporaryFolder(), url, []).catch((error) => error);
  expect(failure.message).toMatch(/^DATABASE_URL must be/);
  expect(failure.message).not.toContain("secret");
});

test("a number that is missing or there twice is noticed", () => {
  const files = { "./migrations/0002-devices.sql": "b", "./migrations/0001-accounts.sql": "a" };
  expect(readMigrations(files).map(({ name }) => name)).toEqual(["accounts", "devices"]);
  expect(() => readMigrations({ ...files, "./migrations/0002-inbox.sql": "c" })).toThrow(/there twice/);
  expect(() => readMigrations({ ...files, "./migrations/0004-inbox.sql": "c" })).toThrow(/missing/);
});
