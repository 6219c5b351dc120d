import { copyFileSync, readdirSync, readFileSync, renameSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { z } from "zod";
import { emptyDatabase, isPostgres } from "../testing/test-database";
import { temporaryFolder } from "../testing/test-server";
import { type Database, databaseFileOf, openDatabase } from "./database";
import { type Migration, readMigrations } from "./migrate";

const first: Migration = {
  number: 1,
  name: "notes",
  sql: "CREATE TABLE notes (id INTEGER PRIMARY KEY, text TEXT) STRICT;",
};
const second: Migration = { number: 2, name: "greeting", sql: "INSERT INTO notes VALUES (1, 'سلام; کلاس');" };
const broken: Migration = { number: 3, name: "broken", sql: "DROP TABLE notes; CREATE nonsense;" };
const note = z.object({ id: z.number(), text: z.string().nullable() });
const count = z.object({ count: z.number() });

async function emptyPlace() {
  const [folder, url] = [temporaryFolder(), await emptyDatabase()];
  return (...migrations: Migration[]) => openDatabase(folder, url, migrations);
}

test("a database goes through each migration once, and none by half", async () => {
  const open = await emptyPlace();
  (await open(first)).close();
  (await open(first, second)).close();
  await expect(open(first, second, broken)).rejects.toThrow(/can't be used: .*nonsense/);
  await expect(open(first)).rejects.toThrow("newer version");

  const database = await open(first, second);
  expect(await database.select(note, "SELECT * FROM notes")).toEqual([{ id: 1, text: "سلام; کلاس" }]);
  database.close();
});

test("a transaction is kept whole or not at all", async () => {
  const database = await (await emptyPlace())(first);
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

test.each(["serializable", "repeatable read"] as const)(
  "callers that change the same row at once don't lose each other's change (%s)",
  async (isolation) => {
    const database = await (await emptyPlace())(first, second);
    await Promise.all(
      Array.from({ length: 50 }, () =>
        database.transaction(async (queries) => {
          const [row] = await queries.select(count, "SELECT length(text) AS count FROM notes");
          await new Promise((resolve) => setTimeout(resolve));
          await queries.run("UPDATE notes SET text = ?", ["a".repeat((row?.count ?? 0) + 1)]);
        }, isolation),
      ),
    );
    const rows = await database.select(count, "SELECT length(text) AS count FROM notes");
    expect(rows).toEqual([{ count: "سلام; کلاس".length + 50 }]);
    database.close();
  },
);

test("callers that count before they add never pass a limit together", async () => {
  const database = await (await emptyPlace())(first);
  await Promise.all(
    Array.from({ length: 60 }, (_, id) =>
      database.transaction(async (queries) => {
        const [row] = await queries.select(count, "SELECT count(*) AS count FROM notes");
        if ((row?.count ?? 0) < 20) await queries.run("INSERT INTO notes VALUES (?, 'note')", [id]);
      }),
    ),
  );
  expect(await database.select(count, "SELECT count(*) AS count FROM notes")).toEqual([{ count: 20 }]);
  database.close();
});

test("using the database itself inside its transaction fails instead of waiting for ever", async () => {
  const database = await (await emptyPlace())(first);
  await expect(database.transaction(() => database.run("DELETE FROM notes"))).rejects.toThrow(
    "Inside a transaction",
  );
  expect(await database.run("DELETE FROM notes")).toBe(0);
  database.close();
});

test("texts come back as they were, alone and out of lists", async () => {
  const database = await (await emptyPlace())(first);
  const texts = ["😀", '\\u0000 "\\', "'?1'"];
  for (const [id, text] of texts.entries()) await database.run("INSERT INTO notes VALUES (?, ?)", [id, text]);
  await database.run(
    "INSERT INTO notes SELECT CAST(value ->> 0 AS BIGINT), value ->> 1 FROM json_each(?) WHERE true",
    [JSON.stringify(texts.map((text, id) => [id + 3, text]))],
  );
  const rows = await database.select(
    note,
    "SELECT * FROM notes WHERE text IN (SELECT value FROM json_each(?)) ORDER BY id",
    [JSON.stringify(texts)],
  );
  expect(rows.map(({ text }) => text)).toEqual([...texts, ...texts]);
  database.close();
});

test.runIf(isPostgres)("signs that PostgreSQL refuses are left out", async () => {
  const database = await (await emptyPlace())(first);
  const text = "a\0b\ud83d😀\\u0000";
  await database.run("INSERT INTO notes VALUES (1, ?)", [text]);
  await database.run("INSERT INTO notes SELECT 2, value FROM json_each(?) WHERE true", [
    JSON.stringify([text]),
  ]);
  const rows = await database.select(note, "SELECT * FROM notes ORDER BY id");
  expect(rows.map((row) => row.text)).toEqual(["ab😀\\u0000", "ab😀\\u0000"]);
  database.close();
});

test.skipIf(isPostgres)(
  "after a regular stop one file holds everything, and nothing that was deleted",
  async () => {
    const folder = temporaryFolder();
    const database = await openDatabase(folder, undefined, [first]);
    await database.run("INSERT INTO notes VALUES (1, 'deleted'), (2, 'replaced'), (3, 'kept')");
    await database.run("DELETE FROM notes WHERE id = 1");
    await database.run("UPDATE notes SET text = 'new' WHERE id = 2");
    database.close();
    const copy = temporaryFolder();
    copyFileSync(databaseFileOf(folder), databaseFileOf(copy));
    const reopened = await openDatabase(copy, undefined, [first]);
    expect(await reopened.select(note, "SELECT * FROM notes")).toEqual([
      { id: 2, text: "new" },
      { id: 3, text: "kept" },
    ]);
    reopened.close();
    for (const file of readdirSync(folder))
      expect(readFileSync(join(folder, file), "latin1")).not.toMatch(/deleted|replaced/);
  },
);

test.skipIf(isPostgres)(
  "a settled file tells nothing that was deleted, also while it is in use",
  async () => {
    const folder = temporaryFolder();
    const database = await openDatabase(folder, undefined, [first]);
    await database.run("INSERT INTO notes VALUES (1, 'deleted'), (2, 'kept')");
    await database.run("DELETE FROM notes WHERE id = 1");
    await database.settle();
    const files = readdirSync(folder).map((file) => readFileSync(join(folder, file), "latin1"));
    database.close();
    expect(files.join()).toContain("kept");
    expect(files.join()).not.toContain("deleted");
  },
);

/** Runs a server's database in the folder, and tells whether it was noticed as set back. */
async function runIn(folder: string, use?: (database: Database) => unknown): Promise<boolean> {
  const database = await openDatabase(folder, undefined, [first]);
  let isNoticed = false;
  await database.ifSetBack(async () => {
    isNoticed = true;
  });
  await use?.(database);
  database.close();
  return isNoticed;
}

test.skipIf(isPostgres)("an earlier copy in the file's place is noticed once", async () => {
  const folder = temporaryFolder();
  const [file, copy, unmarked] = [databaseFileOf(folder), join(folder, "copy"), join(folder, "unmarked")];
  (await openDatabase(folder, undefined, [first])).close();
  copyFileSync(file, unmarked);
  expect(await runIn(folder)).toBe(false);
  expect(await runIn(folder, () => copyFileSync(file, copy))).toBe(false);
  expect(await runIn(folder)).toBe(false);
  for (const earlier of [copy, unmarked]) {
    copyFileSync(earlier, file);
    expect(await runIn(folder)).toBe(true);
    expect(await runIn(folder)).toBe(false);
  }
});

test.skipIf(isPostgres)("a copy by VACUUM INTO is noticed, whatever lies beside it", async () => {
  const [folder, empty] = [temporaryFolder(), temporaryFolder()];
  const [file, copy] = [databaseFileOf(folder), join(folder, "copy")];
  const unmarked = await openDatabase(folder, undefined, [first]);
  await unmarked.run("VACUUM INTO ?", [databaseFileOf(empty)]);
  unmarked.close();
  // The operator's command may open it before the server does.
  (await openDatabase(empty, undefined, [first])).close();
  expect(await runIn(empty)).toBe(true);
  expect(await runIn(empty)).toBe(false);

  let markOfCrash = "";
  await runIn(folder, async (database) => {
    await database.run("VACUUM INTO ?", [copy]);
    markOfCrash = readFileSync(`${file}-mark`, "utf8");
  });
  writeFileSync(`${file}-mark`, markOfCrash);
  renameSync(copy, file);
  expect(await runIn(folder)).toBe(true);
});

test.skipIf(isPostgres)("on a full disk the server starts, and nothing seems set back", async () => {
  const folder = temporaryFolder();
  await runIn(folder);
  const withoutRoom = () => symlinkSync("/dev/full", `${databaseFileOf(folder)}-mark-new`);
  withoutRoom();
  expect(await runIn(folder, withoutRoom)).toBe(false);
  expect(await runIn(folder)).toBe(false);
});

test.skipIf(isPostgres)("a damaged file is told from a sound one", async () => {
  const folder = temporaryFolder();
  const database = await openDatabase(folder, undefined, [first]);
  const rows = Array.from({ length: 2000 }, (_, id) => [id, "a text that fills pages"]);
  await database.run(
    "INSERT INTO notes SELECT CAST(value ->> 0 AS BIGINT), value ->> 1 FROM json_each(?) WHERE true",
    [JSON.stringify(rows)],
  );
  expect(await database.findDamage()).toBeUndefined();
  database.close();

  const bytes = readFileSync(databaseFileOf(folder));
  writeFileSync(databaseFileOf(folder), bytes.fill(0, 4096 * 10, 4096 * 11));
  const damaged = await openDatabase(folder, undefined, [first]);
  expect(await damaged.findDamage()).toMatch(/page 11/);
  damaged.close();
});

test("a number that is missing or there twice is noticed", () => {
  const files = { "./migrations/0002-devices.sql": "b", "./migrations/0001-accounts.sql": "a" };
  expect(readMigrations(files).map(({ name }) => name)).toEqual(["accounts", "devices"]);
  expect(() => readMigrations({ ...files, "./migrations/0002-inbox.sql": "c" })).toThrow(/there twice/);
  expect(() => readMigrations({ ...files, "./migrations/0004-inbox.sql": "c" })).toThrow(/missing/);
});
