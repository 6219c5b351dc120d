import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { db } from "@/store/core/db";
import { writeSyncSettings } from "@/store/core/settings-row";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { appTransport, SyncNetworkError, type SyncTransport } from "./transport";

freshDatabase();

interface Sent {
  address: string;
  packed: boolean;
  cursor: string | null;
  body: string;
}

const sent: Sent[] = [];
/** Answers by host; a host that isn't there can't be reached. */
let hosts: Record<string, (call: Sent) => Response | Promise<Response>> = {};

beforeEach(() => {
  sent.length = 0;
  vi.spyOn(window, "fetch").mockImplementation(async (input, init = {}) => {
    const headers = new Headers(init.headers);
    const packed = headers.get("Content-Encoding") === "gzip";
    const stream = new Response(init.body).body;
    const plain = packed && stream ? stream.pipeThrough(new DecompressionStream("gzip")) : stream;
    const cursor = headers.get("X-Sync-Cursor");
    const call = { address: String(input), packed, cursor, body: await new Response(plain).text() };
    sent.push(call);
    const answer = hosts[new URL(call.address).host];
    if (!answer) throw new TypeError("Failed to fetch");
    return answer(call);
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

async function connect(...bases: string[]): Promise<SyncTransport> {
  const { id } = await repositories.appSettings.ensureSettings();
  await db.appSettings.update(id, { deviceToken: "token-1", apiEndpoints: bases });
  const transport = await appTransport(db);
  if (!transport) throw new Error("No transport");
  return transport;
}

const json = (body: object, headers: Record<string, string> = {}, status = 200) =>
  Response.json(body, { status, headers });
const BODY = JSON.stringify({ changes: Array.from({ length: 50 }, () => "حضور و غیاب") });

test("a device without a token has no transport", async () => {
  await repositories.appSettings.ensureSettings();
  expect(await appTransport(db)).toBeNull();
});

test("whoever answers in JSON has the last word, others only pass the call on", async () => {
  const transport = await connect("https://gone/api/", "https://proxy/api", "https://ours/api");
  hosts = {
    proxy: () => new Response("<h1>500</h1>", { status: 500 }),
    ours: () => json({ error: { code: "oops" } }, { "retry-after": "7", "x-sync-replayed": "1" }, 500),
  };
  expect(await transport.pull(3, 500, ["students", "examSheet"])).toEqual({
    status: 500,
    headers: { retryAfter: "7", replayed: true },
    json: { error: { code: "oops" } },
  });
  expect(sent.map(({ address }) => address)).toEqual(
    ["gone", "proxy", "ours"].map(
      (host) => `https://${host}/api/v1/sync/pull?cursor=3&limit=500&entities=students,examSheet`,
    ),
  );

  hosts = {};
  await expect(transport.status()).rejects.toThrow(SyncNetworkError);
});

test("only the application's own server is told how far the device has read", async () => {
  const transport = await connect("https://other/api", `${location.origin}/api`);
  await writeSyncSettings(db, { syncCursor: 7 });
  hosts = { [location.host]: () => json({}) };
  await transport.push("{}");
  expect(sent.map(({ cursor }) => cursor)).toEqual([null, "7"]);
});

test("a push is packed once the host has said that it can read it", async () => {
  const transport = await connect("https://packing/api");
  hosts = { packing: () => json({}, { "accept-encoding": "br, GZIP" }) };
  await transport.push(BODY);
  await transport.push(BODY);
  await transport.push("{}");
  await transport.notice("1405-2");
  expect(sent.map(({ packed }) => packed)).toEqual([false, true, false, false]);
  expect(sent[1]?.body).toBe(BODY);
});

test("a host that chokes on a packed push gets it plain at once, and from then on", async () => {
  const transport = await connect("https://choking/api");
  const headers = { "accept-encoding": "gzip" };
  hosts = { choking: ({ packed }) => json({}, headers, packed ? 415 : 200) };
  await transport.push(BODY);
  expect((await transport.push(BODY)).status).toBe(200);
  await transport.push(BODY);
  expect(sent.map(({ packed }) => packed)).toEqual([false, true, false, false]);
});

test("an answer that stalls half-way ends, even where nobody hears the abort", async () => {
  const transport = await connect("https://stalling/api", "https://ours/api");
  hosts = {
    stalling: () => new Response(new ReadableStream()),
    ours: () => json({ lastSeq: 4 }),
  };
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const answer = transport.initialDone();
  await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1));
  await vi.advanceTimersByTimeAsync(45_000);
  expect((await answer).json).toEqual({ lastSeq: 4 });
});
