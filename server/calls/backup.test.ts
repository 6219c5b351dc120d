import { randomBytes } from "node:crypto";
import { existsSync, readdirSync, writeFileSync } from "node:fs";
import { connect } from "node:net";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { z } from "zod";
import { addressOf, announce, backUp, checksumOf } from "../testing/backups";
import { startTestServer } from "../testing/test-server";

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const disk = vi.hoisted(() => ({ free: 2 ** 40 }));
vi.mock("node:fs/promises", async (original) => ({
  ...(await original<typeof import("node:fs/promises")>()),
  statfs: async () => ({ bavail: disk.free, bsize: 1 }),
}));

async function start() {
  const server = await startTestServer();
  const { token } = await server.register();
  const files = () => readdirSync(join(server.dataDir, "backups"));
  const status = async (from = token) => (await server.call("GET", "/backup/status", { token: from })).answer;
  const students = async (from = token) =>
    (await status(from)).backups.map(({ entityCounts, pinned }: Record<string, { students: number }>) =>
      pinned ? `${entityCounts?.students} pinned` : entityCounts?.students,
    );
  return { server, token, files, status, students };
}

test("a backup comes back byte by byte, with its key, and nothing of it is readable on the server", async () => {
  const { server, token, status } = await start();
  expect(await status()).toEqual({ latest: null, backups: [] });
  const container = randomBytes(5_000_000);
  const { answer: announced } = await announce(server, token, container.length);
  expect(announced).toMatchObject({
    encryptionKey: expect.stringMatching(/^[0-9a-f]{64}$/),
    maxBytes: 52_428_800,
  });
  const sent = await fetch(addressOf(server, announced.uploadUrl), { method: "PUT", body: container });
  expect(sent.status).toBe(200);
  expect(await status()).toEqual({ latest: null, backups: [] });

  const commitment = { backupId: announced.backupId, checksum: checksumOf(container) };
  const commit = () => server.call("POST", "/backup/commit", { token, body: commitment });
  const { answer: info } = await commit();
  expect(info).toEqual({
    ...commitment,
    sizeBytes: 5_000_000,
    schemaVersion: 23,
    appVersion: "1.7.10",
    entityCounts: { students: 40 },
    createdAt: "2026-10-10T04:30:00.000Z",
    committedAt: "2026-10-10T04:30:00.000Z",
    pinned: false,
  });
  server.advance(MINUTE);
  expect((await commit()).answer).toEqual(info);
  expect(await status()).toEqual({ latest: info, backups: [info] });

  const { answer: found } = await server.call("POST", "/backup/download-url", { token, body: {} });
  expect(found).toEqual({ ...info, downloadUrl: found.downloadUrl, encryptionKey: announced.encryptionKey });
  const fetched = await fetch(addressOf(server, found.downloadUrl));
  expect(checksumOf(await fetched.bytes())).toBe(info.checksum);
  const stored = await server.database.select(
    z.object({ encryption_key: z.string() }),
    "SELECT * FROM backups",
  );
  expect(stored[0]?.encryption_key).not.toContain(announced.encryptionKey);
});

test("a file that isn't the announced one is no backup", async () => {
  const { server, token } = await start();
  const container = randomBytes(1000);
  const { uploadUrl, backupId } = (await announce(server, token, 1000)).answer;
  const put = (body: Uint8Array<ArrayBuffer>) => fetch(addressOf(server, uploadUrl), { method: "PUT", body });
  const commit = async (id = backupId) => {
    const body = { backupId: id, checksum: checksumOf(container) };
    return (await server.call("POST", "/backup/commit", { token, body })).answer.error?.code;
  };
  expect(await commit()).toBe("size_mismatch");
  expect((await put(randomBytes(1001))).status).toBe(413);
  await put(container.subarray(1));
  expect(await commit()).toBe("size_mismatch");
  expect(await commit("another")).toBe("upload_not_found");
});

test("a body that hides its length is cut off where the announced one would end", async () => {
  const { server, token, files } = await start();
  const { uploadUrl } = (await announce(server, token, 1000)).answer;
  const endless = new ReadableStream({ pull: (controller) => controller.enqueue(randomBytes(500)) });
  const request = { method: "PUT", body: endless, duplex: "half" };
  await fetch(addressOf(server, uploadUrl), request).catch(() => {});
  await expect.poll(files).toEqual([]);
});

test("an upload that breaks off leaves nothing behind, and can be sent once more", async () => {
  const log = vi.spyOn(console, "error");
  const { server, token, files } = await start();
  const { uploadUrl } = (await announce(server, token, 1000)).answer;
  const { host, port, pathname, search } = new URL(addressOf(server, uploadUrl));
  const socket = connect(Number(port), "127.0.0.1");
  socket.write(`PUT ${pathname}${search} HTTP/1.1\r\nHost: ${host}\r\nContent-Length: 1000\r\n\r\nbegin`);
  await expect.poll(files).toHaveLength(1);
  socket.destroy();
  await expect.poll(files).toEqual([]);
  const sent = await fetch(addressOf(server, uploadUrl), { method: "PUT", body: randomBytes(1000) });
  expect(sent.status).toBe(200);
  expect(log).not.toHaveBeenCalled();
});

test("an address is good for a quarter of an hour, for its own backup only, and refuses in a sentence", async () => {
  const { server, token } = await start();
  const { backupId } = (await backUp(server, token)).answer;
  const { downloadUrl } = (await server.call("POST", "/backup/download-url", { token, body: { backupId } }))
    .answer;
  const get = (address: string) => fetch(addressOf(server, address));
  expect((await fetch(addressOf(server, downloadUrl), { method: "PUT", body: "x" })).status).toBe(403);
  server.advance(15 * MINUTE - 1);
  expect((await get(downloadUrl)).status).toBe(200);
  server.advance(1);
  for (const address of [downloadUrl, "container", "container?key=a"]) {
    const refused = await get(address);
    expect([refused.status, await refused.text()]).toEqual([403, expect.stringMatching(/^[آ-ی][^<{]+$/)]);
  }
});

test("the last five stay, and a full one for as long as the newest is nearly empty", async () => {
  const { server, token, students, files } = await start();
  for (const count of [30, 100, 60, 61, 62, 63, 64]) await backUp(server, token, count);
  expect(await students()).toEqual([64, 63, 62, 61, 60]);
  for (const count of [1, 2, 3, 4, 5, 6]) await backUp(server, token, count);
  expect(await students()).toEqual([6, 5, 4, 3, 2, "64 pinned"]);
  expect(files()).toHaveLength(6);
  await backUp(server, token, 32);
  expect(await students()).toEqual([32, 6, 5, 4, 3]);
  expect(files()).toHaveLength(5);
});

test("backups made without a number come along when their device signs in, and to nobody else", async () => {
  const { server, token, students } = await start();
  const { token: other } = await server.register();
  await backUp(server, token, 40);
  await server.signIn(token, "09121234567");
  const { backupId } = (await backUp(server, other, 3)).answer;
  const steal = await server.call("POST", "/backup/download-url", { token, body: { backupId } });
  expect(steal).toMatchObject({ status: 404, answer: { error: { code: "backup_not_found" } } });

  await server.signIn(other, "09121234567");
  expect(await students()).toEqual([3, "40 pinned"]);
  await server.signIn(other, "09127654321");
  expect(await students(other)).toEqual([]);
});

test("what would be too large or leave the database no room is refused before anything is sent", async () => {
  const { server, token } = await start();
  const refusal = async (size = 1000) => (await announce(server, token, size)).answer.error?.code;
  expect([await refusal(52_428_800), await refusal(52_428_801)]).toEqual([undefined, "backup_too_large"]);
  disk.free = 2 ** 30 - 1;
  expect(await refusal()).toBe("storage_not_configured");
  disk.free = 2 ** 30;

  const blocked = await startTestServer();
  writeFileSync(join(blocked.dataDir, "backups"), "");
  const refused = await announce(blocked, (await blocked.register()).token, 1000);
  expect(refused).toMatchObject({ status: 503, answer: { error: { code: "storage_not_configured" } } });
});

test("a device without a number has one unfinished upload, and one with a number as many as it likes", async () => {
  const { server, token, files } = await start();
  const upload = async () => {
    const { uploadUrl } = (await announce(server, token, 1000)).answer;
    return () => fetch(addressOf(server, uploadUrl), { method: "PUT", body: randomBytes(1000) });
  };
  const [first, second] = [await upload(), await upload()];
  expect([(await first()).status, (await second()).status]).toEqual([403, 200]);
  await upload();
  expect(files()).toEqual([]);

  await server.signIn(token, "09121234567");
  const both = [await upload(), await upload()];
  for (const put of both) expect((await put()).status).toBe(200);
  expect(files()).toHaveLength(2);
});

test("an upload ends when its device has announced another one", async () => {
  const { server, token, files } = await start();
  const { uploadUrl } = (await announce(server, token, 1_000_000)).answer;
  let pieces = 0;
  const slow = new ReadableStream({
    async pull(controller) {
      await new Promise((resolve) => setTimeout(resolve, 20));
      if (pieces++ < 1000) controller.enqueue(randomBytes(500));
      else controller.close();
    },
  });
  const request = { method: "PUT", body: slow, duplex: "half" };
  const sent = fetch(addressOf(server, uploadUrl), request).then(
    ({ status }) => status,
    () => "broken off",
  );
  await expect.poll(files).toHaveLength(1);
  await announce(server, token, 1000);
  expect([403, "broken off"]).toContain(await sent);
  expect(pieces).toBeLessThan(1000);
});

test("strangers of one network announce 60 backups an hour, and keep no teacher with a number from it", async () => {
  const { server, token } = await start();
  const { token: teacher } = await server.register();
  await server.signIn(teacher, "09121234567");
  for (let count = 0; count < 60; count++) expect((await announce(server, token, 1000)).status).toBe(200);
  expect((await announce(server, token, 1000)).answer.error.code).toBe("ip_rate_limited");
  expect((await announce(server, teacher, 1000)).status).toBe(200);
  server.advance(60 * MINUTE);
  expect((await announce(server, token, 1000)).status).toBe(200);
});

test("an upload that nobody finished is gone the next day, with its file", async () => {
  const { server, token, files } = await start();
  const { backupId } = (await backUp(server, token)).answer;
  const { uploadUrl } = (await announce(server, token, 1000)).answer;
  await fetch(addressOf(server, uploadUrl), { method: "PUT", body: randomBytes(1000) });
  server.advance(DAY - 1);
  await server.cleanUp();
  expect(files()).toHaveLength(2);
  server.advance(1);
  await server.cleanUp();
  expect(files()).toEqual([backupId]);
  expect(existsSync(join(server.dataDir, "backups", backupId))).toBe(true);
});
