import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { test as base, type JSHandle } from "@playwright/test";
import { buildSeeder, type Seeder } from "./seeder";

export { expect } from "@playwright/test";

interface Server {
  address: string;
  dataDir: string;
}

interface WorkerFixtures {
  /** Every worker has a server of its own, with its own data; addresses without a host go there. */
  server: Server;
  seederScript: string;
}

interface JourneyFixtures {
  /** The seeder of the unit tests in this journey's browser: `await seeder.evaluate(({ seedClassroom }) => seedClassroom())`. */
  seeder: JSHandle<Seeder>;
}

export const test = base.extend<JourneyFixtures, WorkerFixtures>({
  server: [
    // biome-ignore lint/correctness/noEmptyPattern: the pattern tells the runner which fixtures this one needs
    async ({}, use) => {
      const dataDir = await mkdtemp(join(tmpdir(), "dorvik-journey-"));
      const process = startServer(dataDir);
      await use({ address: await addressOf(process), dataDir });
      const end = once(process, "exit");
      process.kill("SIGTERM");
      await end;
      await rm(dataDir, { recursive: true, force: true });
    },
    { scope: "worker" },
  ],
  // biome-ignore lint/correctness/noEmptyPattern: see above
  seederScript: [async ({}, use) => use(await buildSeeder()), { scope: "worker" }],

  baseURL: ({ server }, use) => use(server.address),
  seeder: async ({ context, seederScript }, use) => {
    const page = await context.newPage();
    await page.route("**/seeder", (route) => route.fulfill({ contentType: "text/html", body: "" }));
    await page.route("**/seeder.js", (route) =>
      route.fulfill({ contentType: "text/javascript", body: seederScript }),
    );
    await page.goto("/seeder");
    await use(await page.evaluateHandle((script): Promise<Seeder> => import(script), "/seeder.js"));
    await page.close();
  },
});

function startServer(dataDir: string): ChildProcess {
  return spawn(process.execPath, ["dist/server/main.js"], {
    env: { ...process.env, PORT: "0", DATA_DIR: dataDir, DATABASE_URL: "" },
    stdio: ["ignore", "pipe", "inherit"],
  });
}

async function addressOf({ stdout }: ChildProcess): Promise<string> {
  if (stdout)
    for await (const line of createInterface(stdout)) {
      const [address] = /http:\S+/.exec(line) ?? [];
      if (address) return address;
    }
  throw new Error("The server ended without saying its address.");
}
