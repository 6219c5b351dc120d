import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { listen } from "../server/listen";
import { openServer } from "../server/server";
import { median } from "./median";

const WAITING = 200;

/** Milliseconds of an ordinary call on a server where nobody waits for the language model, and where 200 devices do. */
export async function timeBesideModel(folder: string): Promise<{ alone: number; beside: number }> {
  const asked: ServerResponse[] = [];
  const provider = createServer((_, response) => asked.push(response)).listen(0, "127.0.0.1");
  await new Promise((resolve) => provider.once("listening", resolve));
  const { port } = provider.address() as AddressInfo;
  const limits = { patience: 40_000, dailyPerDevice: WAITING, dailyTotal: 2 * WAITING };
  const ai = { url: `http://127.0.0.1:${port}/`, model: "silent", ...limits };
  const server = await openServer({ dataDir: join(folder, "ai"), ai });
  const network = await listen(server.fetch, 0);

  const call = (path: string, token = "", body?: object) =>
    fetch(`http://localhost:${network.port}/api/v1${path}`, {
      method: body ? "POST" : "GET",
      headers: token ? { Authorization: `Bearer ${token}` } : {},
      body: body && JSON.stringify(body),
    }).then((response) => response.json());
  const { token } = await call("/device/register", "", { platform: "web", appVersion: "bench" });
  async function timeOfCall() {
    const times: number[] = [];
    for (let round = 0; round < 100; round++) {
      const start = performance.now();
      await call("/messages", token);
      times.push(performance.now() - start);
    }
    return median(times);
  }

  await timeOfCall();
  const alone = await timeOfCall();
  const waiting = Array.from({ length: WAITING }, (_, index) =>
    call("/ai/generate", token, {
      idempotencyKey: `${index}`.padStart(21, "-"),
      prompt: "بنویس",
      maxTokens: 4096,
    }),
  );
  while (asked.length < WAITING) await new Promise((resolve) => setTimeout(resolve, 20));
  const beside = await timeOfCall();
  for (const response of asked) response.end('data: {"choices":[{"delta":{"content":"متن"}}]}\n\n');
  await Promise.all(waiting);
  provider.close();
  await network.close();
  server.close();
  return { alone, beside };
}
