import { type ChildProcess, execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { promisify } from "node:util";
import { test as base, type JSHandle } from "@playwright/test";
import { startPostgres } from "../server/testing/postgres";
import { Connection } from "./connection";
import { buildSeeder, openScript, type Seeder } from "./seeder";
import { StandInModel } from "./stand-in-model";

export { expect } from "@playwright/test";

export interface Server {
  /** Without the connection between: a second address, at which the same server answers. */
  address: string;
  dataDir: string;
  /** What the server and the operator's command are started with. */
  environment: NodeJS.ProcessEnv;
}

export interface JourneyOptions {
  /** The embedded file, unless the project of the test says otherwise. */
  isOnPostgres: boolean;
}

interface WorkerFixtures extends JourneyOptions {
  /** Every worker has a server of its own, with its own data. */
  server: Server;
  workerConnection: Connection;
  workerModel: StandInModel;
  seederScript: string;
}

interface JourneyFixtures {
  /** The language model that the server asks: `model.says("سلام")`, then look at `model.prompts`. */
  model: StandInModel;
  /** Addresses without a host go to the server through it: `connection.fail("silent", "/api/v1/crash")`, `connection.recover()`. */
  connection: Connection;
  /** The seeder of the unit tests in this journey's browser: `await seeder.evaluate(({ seedClassroom }) => seedClassroom())`. */
  seeder: JSHandle<Seeder>;
}

export const test = base.extend<JourneyFixtures, WorkerFixtures>({
  isOnPostgres: [false, { option: true, scope: "worker" }],
  server: [
    async ({ workerModel, isOnPostgres }, use) => {
      const dataDir = await mkdtemp(join(tmpdir(), "dorvik-journey-"));
      const postgres = isOnPostgres ? await startPostgres() : undefined;
      const environment = environmentOf(dataDir, postgres?.address);
      const process = startServer(environment, workerModel);
      await use({ address: await addressOf(process), dataDir, environment });
      const end = once(process, "exit");
      process.kill("SIGTERM");
      await end;
      await postgres?.stop();
      await rm(dataDir, { recursive: true, force: true });
    },
    { scope: "worker" },
  ],
  workerConnection: [
    async ({ server }, use) => {
      const connection = await Connection.open(server.address);
      await use(connection);
      connection.close();
    },
    { scope: "worker" },
  ],
  workerModel: [
    // biome-ignore lint/correctness/noEmptyPattern: the pattern tells the runner which fixtures this one needs
    async ({}, use) => {
      const model = await StandInModel.open();
      await use(model);
      model.close();
    },
    { scope: "worker" },
  ],
  // biome-ignore lint/correctness/noEmptyPattern: see above
  seederScript: [async ({}, use) => use(await buildSeeder()), { scope: "worker" }],

  connection: async ({ workerConnection }, use) => {
    workerConnection.renew();
    await use(workerConnection);
    workerConnection.recover();
  },
  model: async ({ workerModel }, use) => {
    workerModel.renew();
    await use(workerModel);
  },
  baseURL: ({ connection }, use) => use(connection.address),
  seeder: async ({ context, seederScript }, use) => {
    await use(await openScript<Seeder>(context, seederScript));
  },
});

/** The sign-in codes that the server would have sent by SMS, oldest first. */
export async function sentCodes({ dataDir }: Server): Promise<{ phone: string; code: string }[]> {
  const outbox = await readFile(join(dataDir, "outbox.jsonl"), "utf8").catch(() => "");
  return outbox
    .split("\n")
    .filter(Boolean)
    .map((line) => JSON.parse(line));
}

/** Runs the operator's command on the server's data, as `operate(server, "message", "--title", …)`, and gives what it prints. */
export async function operate({ environment }: Server, ...args: string[]): Promise<string> {
  const { stdout } = await promisify(execFile)(process.execPath, ["dist/server/operator.js", ...args], {
    env: environment,
  });
  return stdout;
}

function startServer(environment: NodeJS.ProcessEnv, model: StandInModel): ChildProcess {
  return spawn(process.execPath, ["dist/server/main.js"], {
    env: { ...environment, AI_URL: model.address, AI_MODEL: "stand-in" },
    stdio: ["ignore", "pipe", "inherit"],
  });
}

/** The settings of whoever runs the journeys must reach no real database and no real phone. */
function environmentOf(dataDir: string, databaseUrl = ""): NodeJS.ProcessEnv {
  const settings = {
    PORT: "0",
    LISTEN_HOST: "",
    DATA_DIR: dataDir,
    DATABASE_URL: databaseUrl,
    DATA_KEY: databaseUrl && "0123456789abcdef".repeat(4),
    SMS_GATEWAY_URL: "",
    REVERSE_PROXIES: "1",
    AI_URL: "",
    AI_MODEL: "",
    AI_KEY: "",
    AI_TIMEOUT: "",
    AI_DAILY_PER_DEVICE: "",
    AI_DAILY_TOTAL: "",
  };
  return { ...process.env, ...settings };
}

async function addressOf({ stdout }: ChildProcess): Promise<string> {
  if (stdout)
    for await (const line of createInterface(stdout)) {
      const [address] = /http:\S+/.exec(line) ?? [];
      if (address) return address;
    }
  throw new Error("The server ended without saying its address.");
}
