import { existsSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { onTestFinished } from "vitest";
import { cleanUp } from "../clean-up";
import { listen } from "../listen";
import { openServer, type ServerOptions } from "../server";
import { outboxOf } from "../sms";
import { emptyDatabase } from "./test-database";

interface CallOptions {
  token?: string;
  body?: unknown;
  headers?: Record<string, string>;
}

/** With PostgreSQL the key comes from the settings. */
const TEST_KEY = "0123456789abcdef".repeat(4);

/** A folder of its own for one test. */
export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "dorvik-server-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

/** A server of its own for one test: a fresh database, a real network address and a clock that the test moves. */
export async function startTestServer(options: Partial<ServerOptions> = {}) {
  let now = Date.parse("2026-10-10T08:00:00+03:30");
  const databaseUrl = await emptyDatabase();
  const dataKey = databaseUrl && TEST_KEY;
  const own = { dataDir: temporaryFolder(), databaseUrl, dataKey, now: () => now, startWork: [] };
  const server = await openServer({ ...own, ...options });
  const network = await listen(server.fetch, 0, "127.0.0.1");
  onTestFinished(async () => {
    await network.close();
    server.close();
  });

  const address = `http://127.0.0.1:${network.port}`;
  async function call(method: "GET" | "POST", path: string, { token, body, headers }: CallOptions = {}) {
    const response = await fetch(`${address}/api/v1${path}`, {
      method,
      headers: {
        ...headers,
        ...(token !== undefined && { Authorization: `Bearer ${token}` }),
        ...(body !== undefined && { "Content-Type": "application/json" }),
      },
      body: body === undefined ? undefined : JSON.stringify(body),
    });
    return { status: response.status, headers: response.headers, answer: await response.json() };
  }

  return {
    address,
    dataDir: server.dataDir,
    database: server.database,
    encryption: server.encryption,
    call,
    now: () => now,
    /** What the server does once a day. */
    cleanUp: () => cleanUp(server),
    advance(milliseconds: number) {
      now += milliseconds;
    },
    async register(): Promise<{ deviceId: string; token: string }> {
      const body = { platform: "web", appVersion: "1.7.10" };
      return (await call("POST", "/device/register", { body })).answer;
    },
    /** The codes that went to that number, oldest first. */
    codesFor(phone: string): string[] {
      const outbox = outboxOf(server.dataDir);
      const lines = existsSync(outbox) ? readFileSync(outbox, "utf8").trim().split("\n") : [];
      return lines.map((line) => JSON.parse(line)).flatMap((sms) => (sms.phone === phone ? [sms.code] : []));
    },
    /** Proves with a code that the device's teacher owns the number. */
    async signIn(token: string, phone: string) {
      await call("POST", "/auth/otp/request", { token, body: { phone } });
      const code = this.codesFor(phone).at(-1);
      return (await call("POST", "/auth/otp/verify", { token, body: { phone, code } })).answer;
    },
  };
}
