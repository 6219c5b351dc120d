import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { expect, test } from "vitest";
import { keyFileOf } from "./encryption";
import { openServer } from "./server";
import { emptyDatabase, isPostgres } from "./testing/test-database";
import { temporaryFolder } from "./testing/test-server";

const [KEY, OTHER_KEY] = ["0123456789abcdef".repeat(4), "fedcba9876543210".repeat(4)];

async function start(options: { dataDir: string; databaseUrl?: string; dataKey?: string }) {
  const server = await openServer(options);
  server.close();
  return server.encryption;
}

test("what was encrypted before a restart can be read after it, and nothing that was changed", async () => {
  const dataDir = temporaryFolder();
  const { encrypt } = await start({ dataDir });
  const [secret, again] = [encrypt("کد ملی"), encrypt("کد ملی")];
  expect(again).not.toBe(secret);

  const { decrypt } = await start({ dataDir });
  expect(decrypt(secret)).toBe("کد ملی");
  const changed = Buffer.from(secret, "base64");
  changed[15] = (changed[15] ?? 0) ^ 1;
  expect(() => decrypt(changed.toString("base64"))).toThrow();
  expect(statSync(keyFileOf(dataDir)).mode & 0o777).toBe(0o600);
});

test.each<[string, (keyFile: string) => void, string | undefined, RegExp]>([
  ["a lost key", (file) => rmSync(file), undefined, /data-key is missing, and DATA_KEY isn't set/],
  [
    "a key that can't be read",
    (file) => [rmSync(file), mkdirSync(file)],
    undefined,
    /data-key can't be read/,
  ],
  ["a damaged key", (file) => writeFileSync(file, "0123"), undefined, /data-key holds no key/],
  ["another key in the file", (file) => writeFileSync(file, OTHER_KEY), undefined, /data-key is not the key/],
  ["another key in the settings", () => {}, OTHER_KEY, /DATA_KEY is not the key/],
])(
  "the server doesn't start with %s, and starts again with the right one",
  async (_, harm, dataKey, message) => {
    const dataDir = temporaryFolder();
    await start({ dataDir });
    const key = readFileSync(keyFileOf(dataDir), "utf8").trim();
    harm(keyFileOf(dataDir));
    const refusal: unknown = await start({ dataDir, dataKey }).catch((error) => error);
    expect(refusal).toMatchObject({ name: "StartError", message: expect.stringMatching(message) });
    expect(String(refusal)).not.toContain(key);
    await start({ dataDir, dataKey: key });
  },
);

test.runIf(isPostgres)("data on PostgreSQL need the key from the settings", async () => {
  const dataDir = temporaryFolder();
  const databaseUrl = await emptyDatabase();
  await expect(start({ dataDir, databaseUrl })).rejects.toThrow("DATA_KEY is required");
  await start({ dataDir, databaseUrl, dataKey: KEY });
  await expect(start({ dataDir, databaseUrl, dataKey: OTHER_KEY })).rejects.toThrow(
    "DATA_KEY is not the key",
  );
});
