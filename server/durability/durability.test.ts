import { type ChildProcess, fork } from "node:child_process";
import { once } from "node:events";
import { Agent, type RequestOptions, request } from "node:http";
import { text } from "node:stream/consumers";
import { setTimeout as wait } from "node:timers/promises";
import { expect, onTestFinished, test, vi } from "vitest";
import { z } from "zod";
import { openDatabase } from "../database/database";
import { startPostgres } from "../testing/postgres";
import { emptyDatabase, isPostgres } from "../testing/test-database";
import { temporaryFolder } from "../testing/test-server";
import { NOTES_MIGRATIONS, type Place, SEEDS } from "./notes";

vi.setConfig({ testTimeout: 300_000 });

function newPlace(databaseUrl?: string): Place {
  return { dataDir: temporaryFolder(), databaseUrl, dataKey: "0123456789abcdef".repeat(4) };
}

test("servers that start together on a new database bring it up to date once", async () => {
  const place = newPlace(await emptyDatabase());
  const processes = await Promise.all(Array.from({ length: 4 }, () => startProcess()));
  const ports = await Promise.all(processes.map((child) => open(child, place)));
  expect(new Set(ports).size).toBe(4);
  await expectSound(place);
});

test("a server killed while it changes the schema harms nothing", async () => {
  const place = newPlace(await emptyDatabase());
  const processes = await Promise.all(Array.from({ length: 4 }, () => startProcess()));
  for (const [index, child] of processes.entries()) {
    child.send(place);
    await wait(index * 35);
    await kill(child);
  }
  await expectSound(place);
});

test("200 devices ask at once without an error, and what they were told is stored survives a kill", async () => {
  const place = newPlace(await emptyDatabase());
  const child = await startProcess();
  const load = startDevices([await open(child, place)]);
  await load.reach(600);
  load.end();
  await kill(child);

  expect(await load.failures()).toEqual([]);
  const kept = new Set(await expectSound(place));
  expect(load.stored.filter((id) => !kept.has(id))).toEqual([]);
});

test.runIf(isPostgres)("servers outlive PostgreSQL, and what they have told as stored does too", async () => {
  const postgres = await startPostgres([]);
  onTestFinished(postgres.stop);
  const place = newPlace(postgres.address);
  const [first, second] = await Promise.all([startProcess("ignore"), startProcess("ignore")]);
  const ports = [await open(first, place), await open(second, place)];
  const load = startDevices(ports);
  await load.reach(300);
  load.end();
  await postgres.killAndRestart();
  await load.failures();

  const more = startDevices(ports, "again");
  await more.reach(300);
  more.end();
  await kill(first);
  expect(await more.failures()).toEqual([]);
  const kept = new Set(await expectSound(place));
  expect([...load.stored, ...more.stored].filter((id) => !kept.has(id))).toEqual([]);
});

/** 200 devices that ask and store without a pause, until `end`. What fails after that is the kill's doing. */
function startDevices(ports: readonly number[], name = "first") {
  const agent = new Agent({ keepAlive: true, maxSockets: 200 });
  onTestFinished(() => agent.destroy());
  const stored: string[] = [];
  const failures = new Set<string>();
  let isAlive = true;
  const devices = Array.from({ length: 200 }, async (_, device) => {
    const call = (method: "GET" | "POST", path: string, body?: object, token?: string) => {
      const headers = token ? { Authorization: `Bearer ${token}` } : {};
      return send(
        { agent, port: ports[device % ports.length], method, path: `/api/v1${path}`, headers },
        body,
      );
    };
    const { token } = await call("POST", "/device/register", { platform: "web", appVersion: "1.7.10" });
    for (let count = 0; isAlive; count++) {
      const id = `${name}-${device}-${count}`;
      await Promise.all([call("GET", "/app/version"), call("GET", "/messages", undefined, token)]);
      await call("POST", "/notes", { id });
      stored.push(id);
    }
  });
  const ends = devices.map((device) => device.catch((error) => isAlive && failures.add(String(error))));
  return {
    stored,
    /** Counted and not timed, so that a kill hits a busy server on every machine. */
    reach: (count: number) =>
      expect.poll(() => stored.length > count || failures.size > 0, { timeout: 270_000 }).toBe(true),
    end() {
      isAlive = false;
    },
    async failures() {
      await Promise.all(ends);
      return [...failures];
    },
  };
}

/** The log of one that loses its database is long, and no news. */
async function startProcess(log: "inherit" | "ignore" = "inherit"): Promise<ChildProcess> {
  const child = fork("server/durability/run.mjs", { stdio: ["ignore", "inherit", log, "ipc"] });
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

function open(child: ChildProcess, place: Place): Promise<number> {
  child.send(place);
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
async function expectSound({ dataDir, databaseUrl }: Place): Promise<string[]> {
  const database = await openDatabase(dataDir, databaseUrl, NOTES_MIGRATIONS);
  expect(await database.findDamage()).toBeUndefined();
  const count = z.object({ count: z.number() });
  expect(await database.select(count, "SELECT count(*) AS count FROM seeds")).toEqual([{ count: SEEDS }]);
  const notes = await database.select(z.object({ id: z.string() }), "SELECT id FROM notes");
  database.close();
  return notes.map(({ id }) => id);
}
