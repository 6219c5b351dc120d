import { type ChildProcess, fork } from "node:child_process";
import { once } from "node:events";
import { Agent, request } from "node:http";
import { setTimeout as wait } from "node:timers/promises";
import { expect, onTestFinished, test, vi } from "vitest";
import { z } from "zod";
import { openDatabase } from "../database/database";
import { temporaryFolder } from "../testing/test-server";
import { NOTES_MIGRATIONS, SEEDS } from "./notes";

vi.setConfig({ testTimeout: 30_000 });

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

test("200 clients write without an error, and what they were told is stored survives a kill", async () => {
  const dataDir = temporaryFolder();
  const child = await startProcess();
  const port = await open(child, dataDir);
  const agent = new Agent({ keepAlive: true, maxSockets: 200 });
  onTestFinished(() => agent.destroy());

  const stored: string[] = [];
  const refused: unknown[] = [];
  let isAlive = true;
  const clients = Array.from({ length: 200 }, async (_, client) => {
    for (let count = 0; isAlive; count++) {
      const id = `${client}-${count}`;
      const status = await post(agent, port, { id }).catch((error) => isAlive && error);
      if (status === 200) stored.push(id);
      else if (isAlive) refused.push(status);
    }
  });
  await wait(1500);
  isAlive = false;
  await kill(child);
  await Promise.all(clients);

  expect(refused).toEqual([]);
  expect(stored.length).toBeGreaterThan(200);
  const kept = new Set(await expectSound(dataDir));
  expect(stored.filter((id) => !kept.has(id))).toEqual([]);
});

async function startProcess(): Promise<ChildProcess> {
  const child = fork("server/durability/run.mjs");
  onTestFinished(() => void child.kill("SIGKILL"));
  await once(child, "message");
  return child;
}

async function open(child: ChildProcess, dataDir: string): Promise<number> {
  child.send(dataDir);
  const [port] = await once(child, "message");
  return port;
}

async function kill(child: ChildProcess) {
  const end = once(child, "exit");
  child.kill("SIGKILL");
  await end;
}

function post(agent: Agent, port: number, body: object): Promise<number | undefined> {
  return new Promise((resolve, reject) => {
    request({ port, host: "127.0.0.1", path: "/api/v1/notes", method: "POST", agent }, (response) =>
      response
        .resume()
        .on("end", () => resolve(response.statusCode))
        .on("error", reject),
    )
      .on("error", reject)
      .end(JSON.stringify(body));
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
