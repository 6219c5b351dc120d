import { type ChildProcess, spawn } from "node:child_process";
import { createHash, randomBytes } from "node:crypto";
import { mkdtemp, rm } from "node:fs/promises";
import { Agent, request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { json } from "node:stream/consumers";
import { setTimeout as wait } from "node:timers/promises";
import { openDatabase } from "../server/database/database";
import { MIGRATIONS } from "../server/database/migrations";
import { startPostgres } from "../server/testing/postgres";

/*
 * How many devices a server bears while teachers take attendance: `npm run bench load 5000` asks one process with its
 * file, `npm run bench load 20000 4` four processes on one PostgreSQL. Four fifths are idle phones that pull once a
 * minute, one fifth push 1 to 40 changes every 6 seconds and pull after it.
 */
const [devices = 5000, processes = 0] = process.argv.slice(3).map(Number);
const WARM_UP = 10_000;
const MEASURED = 30_000;
const IDLE_PAUSE = 60_000;
const BUSY_PAUSE = 6000;

const folder = await mkdtemp(join(tmpdir(), "dorvik-load-"));
const postgres = processes > 0 ? await startPostgres(["shared_buffers=1GB", "max_wal_size=4GB"]) : undefined;
const environment = {
  ...process.env,
  PORT: "0",
  DATA_DIR: folder,
  DATABASE_URL: postgres?.address ?? "",
  DATA_KEY: postgres ? randomBytes(32).toString("hex") : "",
  REVERSE_PROXIES: "1",
};
const servers: ChildProcess[] = [];
const times = { push: [] as number[], pull: [] as number[] };
const failures = new Map<string, number>();
let isMeasured = false;
let isOver = false;

try {
  const origins: URL[] = [];
  for (let count = 0; count < Math.max(1, processes); count++) origins.push(await startServer());
  const tokens = await registerAll();
  const agent = new Agent({ keepAlive: true, maxSockets: 500, maxFreeSockets: 500 });
  const players = tokens.map((token, index) => {
    const origin = origins[index % origins.length] ?? origins[0];
    return play(index % 5 === 0, (path, body) => call(agent, origin, token, path, body));
  });
  await wait(WARM_UP);
  isMeasured = true;
  await wait(MEASURED);
  isMeasured = false;
  isOver = true;
  report();
  agent.destroy();
  await Promise.race([Promise.all(players), wait(1000)]);
} finally {
  await Promise.all(servers.map(stop));
  await postgres?.stop();
  await rm(folder, { recursive: true, force: true });
}
process.exit();

async function startServer(): Promise<URL> {
  const server = spawn(process.execPath, ["dist/server/main.js"], {
    env: environment,
    stdio: ["ignore", "pipe", "inherit"],
  });
  servers.push(server);
  for await (const line of createInterface(server.stdout)) {
    const [address] = /http:\S+/.exec(line) ?? [];
    if (address) return new URL(address);
  }
  throw new Error("The server ended without saying its address.");
}

async function stop(server: ChildProcess) {
  const end = new Promise((resolve) => server.once("exit", resolve));
  server.kill();
  await end;
}

/** Each device has an account with a number. Written straight into the database, for nobody may register so many. */
async function registerAll(): Promise<string[]> {
  const database = await openDatabase(folder, postgres?.address, MIGRATIONS);
  const rows = Array.from({ length: devices }, (_, index) => {
    const token = randomBytes(32).toString("base64url");
    const hash = createHash("sha256").update(token).digest("base64url");
    return { token, values: [`teacher-${index}`, `09${String(index).padStart(9, "0")}`, hash] };
  });
  const values = JSON.stringify(rows.map((row) => row.values));
  const now = Date.now();
  await database.run(
    `INSERT INTO accounts (id, phone, created_at) SELECT value ->> 0, value ->> 1, CAST(? AS BIGINT)
      FROM json_each(?) WHERE true`,
    [now, values],
  );
  await database.run(
    `INSERT INTO devices (id, account_id, token_hash, platform, app_version, created_at, last_seen_at)
      SELECT value ->> 0, value ->> 0, value ->> 2, 'web', '', CAST(?1 AS BIGINT), CAST(?1 AS BIGINT)
      FROM json_each(?2) WHERE true`,
    [now, values],
  );
  database.close();
  return rows.map(({ token }) => token);
}

type Call = (path: string, body?: object) => Promise<{ nextCursor: number }>;

async function play(isBusy: boolean, ask: Call) {
  const pause = isBusy ? BUSY_PAUSE : IDLE_PAUSE;
  let cursor = 0;
  for (let round = 0; !isOver; round++) {
    // They don't all begin at the same moment.
    await wait(round === 0 ? Math.random() * pause : pause * (0.9 + Math.random() * 0.2));
    if (isOver) return;
    try {
      if (isBusy) await time("push", ask("push", changesOf(cursor)));
      cursor = (await time("pull", ask(`pull?cursor=${cursor}&limit=500`))).nextCursor;
    } catch (error) {
      const name = error instanceof Error ? error.message : String(error);
      if (!isOver) failures.set(name, (failures.get(name) ?? 0) + 1);
    }
  }
}

/** Notes about some of the pupils, new ones in the first round and then changes of these. */
function changesOf(baseSeq: number) {
  const editedAt = new Date().toISOString();
  const pupils = Array.from({ length: 1 + Math.floor(Math.random() * 40) }, (_, pupil) => pupil);
  return {
    batchId: randomBytes(13).toString("hex"),
    deviceTime: editedAt,
    changes: pupils.map((pupil) => ({
      entity: "studentNotes",
      id: `note-${pupil}`,
      op: "upsert",
      baseSeq,
      editedAt,
      payload: { studentId: `student-${pupil}`, content: "امروز با حوصله به دوستش کمک کرد.", date: editedAt },
    })),
  };
}

function call(agent: Agent, origin: URL | undefined, token: string, path: string, body?: object) {
  return new Promise<{ nextCursor: number }>((resolve, reject) => {
    const options = {
      agent,
      host: "127.0.0.1",
      port: origin?.port,
      path: `/api/v1/sync/${path}`,
      method: body ? "POST" : "GET",
      headers: { Authorization: `Bearer ${token}` },
    };
    const sent = request(options, (response) => {
      const answer = json(response) as Promise<{ nextCursor: number }>;
      if (response.statusCode === 200) answer.then(resolve, reject);
      else answer.then(() => reject(new Error(`status ${response.statusCode}`)), reject);
    });
    sent.on("error", reject).end(body && JSON.stringify(body));
  });
}

async function time<T>(name: keyof typeof times, work: Promise<T>): Promise<T> {
  const start = performance.now();
  const result = await work;
  if (isMeasured) times[name].push(performance.now() - start);
  return result;
}

function report() {
  const place = processes > 0 ? `${processes} processes on PostgreSQL` : "one process on its file";
  console.log(`${devices} devices, ${place}`);
  for (const [name, all] of Object.entries(times)) {
    all.sort((a, b) => a - b);
    const at = (share: number) => `${(all[Math.floor(all.length * share)] ?? Number.NaN).toFixed(1)} ms`;
    const rate = ((1000 * all.length) / MEASURED).toFixed(0);
    console.log(
      `${name}: ${rate} a second, half below ${at(0.5)}, 95 % below ${at(0.95)}, 99 % below ${at(0.99)}`,
    );
  }
  for (const [name, count] of failures) console.log(`failed: ${name}, ${count} times`);
}
