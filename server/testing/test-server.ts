import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { onTestFinished } from "vitest";
import { listen } from "../listen";
import { openServer, type ServerOptions } from "../server";

interface CallOptions {
  token?: string;
  body?: unknown;
}

/** A folder of its own for one test. */
export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "dorvik-server-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

/** A server of its own for one test: a fresh database, a real network address and a clock that the test moves. */
export async function startTestServer(options: Partial<ServerOptions> = {}) {
  let now = Date.parse("2026-10-10T08:00:00+03:30");
  const server = await openServer({ dataDir: temporaryFolder(), now: () => now, ...options });
  const network = await listen(server.fetch, 0, "127.0.0.1");
  onTestFinished(async () => {
    await network.close();
    server.close();
  });

  const address = `http://127.0.0.1:${network.port}`;
  return {
    address,
    dataDir: server.dataDir,
    database: server.database,
    advance(milliseconds: number) {
      now += milliseconds;
    },
    async call(method: "GET" | "POST", path: string, { token, body }: CallOptions = {}) {
      const response = await fetch(`${address}/api/v1${path}`, {
        method,
        headers: {
          ...(token !== undefined && { Authorization: `Bearer ${token}` }),
          ...(body !== undefined && { "Content-Type": "application/json" }),
        },
        body: body === undefined ? undefined : JSON.stringify(body),
      });
      return { status: response.status, headers: response.headers, answer: await response.json() };
    },
  };
}
