import { type ChildProcess, fork } from "node:child_process";
import { once } from "node:events";
import { Agent, type RequestOptions, request } from "node:http";
import { text } from "node:stream/consumers";
import { setTimeout as wait } from "node:timers/promises";
import { expect, onTestFinished, test, vi } from "vitest";
import { z } from "zod";
import { openDatabase } from "../database/database";
import { temporaryFolder } from "../testing/test-server";
import { NOTES_MIGRATIONS, SEEDS } from "./notes";

vi.setConfig({ testTimeout: 300_000 });

test("servers that start together on a new database bring it up to date once", async () => {
  const dataDir = temporaryFolder();
  const processes = await Promise.all(Array.from({ length: 4 }, startProcess));
  const ports = await Promise.all(processes.map((child) => open(child, dataDir)));
  expect(new Set(ports).size).toBe(4);
  await expectSound(dataDir);
});

test("a server killed while it changes the schema harms nothing", async () => {
  const dataDir = temporaryFolder();
  const processes = await Promise.all(Array.from({ length: 4 }, startProcess));
  for (const [index, child] of processes.entries()) {
    child.send(dataDir);
    await wait(index * 35);
    await kill(child);
  }
  await expectSound(dataDir);
});

test("200 devices ask at once without an error, and what they were told is stored survives a kill", async () => {
  const dataDir = temporaryFolder();
  const child = await startProcess();
  const port = await open(child, dataDir);
  const agent = new Agent({ keepAlive: true, maxSockets: 200 });
  onTestFinished(() => agent.destroy());
  const call = (method: "GET" | "POST", path: string, body?: object, token?: string) => {
    const headers = token ? { Authorization: `Bearer ${token}` } : {};
    return send({ agent, port, method, path: `/api/v1${path}`, headers }, body);
  };

  const stored: string[] = [];
  const failures = new Set<string>();
  let isAlive = true;
  const devices = Array.from({ length: 200 }, async (_, device) => {
    const { token } = await call("POST", "/device/register", { platform: "web", appVersion: "1.7.10" });
    for (let count = 0; isAlive; count++) {
      const id = `${device}-${count}`;
      await Promise.all([call("GET", "/app/version"), call("GET", "/messages", undefined, token)]);
      await call("POST", "/notes", { id });
      stored.push(id);
    }
  });
  const ends = devices.map((device) => device.catch((error) => isAlive && failures.add(String(error))));
  // Counted and not timed, so that the kill hits a busy server on every machine.
  await expect.poll(() => stored.length > 600 || failures.size > 0, { timeout: 270_000 }).toBe(true);
  isAlive = false;
  await kill(child);
  await Promise.all(ends);

  expect([...failures]).toEqual([]);
  const kept = new Set(await expectSound(dataDir));
  expect(stored.filter((id) => !kept.has(id))).toEqual([]);
});

async function startProcess(): Promise<ChildProcess> {
  const child = fork("server/durability/run.mjs");
  onTestFinished(() => void child.kill("SIGKILL"));
  await messageOf(child);
  return child;
}

async function messageOf(child: ChildProcess) {
  const end = once(child, "exit").then(([code]) => {
    throw new Error(`The server ended with ${code}.`);
  });
  const [message] = await Promise.race([once(child, "message"), end]);
  return message;
}

function open(child: ChildProcess, dataDir: string): Promise<number> {
  child.send(dataDir);
  return messageOf(child);
}

async function kill(child: ChildProcess) {
  const end = once(child, "exit");
  child.kill("SIGKILL");
  await end;
}

/** The answer's body; any status but 200 is a failure. */
function send(options: RequestOptions, body?: object): Promise<{ token?: string }> {
  return new Promise((resolve, reject) => {
    const call = request({ host: "127.0.0.1", ...options }, async (response) => {
      const answer = await text(response).catch(reject);
      if (response.statusCode === 200 && answer) resolve(JSON.parse(answer));
      else reject(new Error(`${options.path}: ${response.statusCode} ${answer}`));
    });
    call.on("error", reject).end(body && JSON.stringify(body));
  });
}

/** Opens the database as the next server would, and gives the notes in it. */
async function expectSound(dataDir: string): Promise<string[]> {
  const database = await openDatabase(dataDir, undefined, NOTES_MIGRATIONS);
  const check = z.object({ integrity_check: z.string() });
  expect(await database.select(check, "PRAGMA integrity_check")).toEqual([{ integrity_check: "ok" }]);
  const count = z.object({ count: z.number() });
  expect(await database.select(count, "SELECT count(*) AS count FROM seeds")).toEqual([{ count: SEEDS }]);
  const notes = await database.select(z.object({ id: z.string() }), "SELECT id FROM notes");
  database.close();
  return notes.map(({ id }) => id);
}
