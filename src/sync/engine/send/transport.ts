import { within } from "@/shell/server/create-backend-request";
import { rawFetch } from "@/shell/server/raw-fetch";
import { callAddress, listServerAddresses } from "@/shell/server/server-addresses";
import type { LocalDatabase } from "@/store/core/db";
import { readSettingsRow } from "@/store/core/settings-row";
import type { SyncPullPage, SyncPushResponse, SyncRefusal, SyncServerStatus } from "@/store/core/wire";
import { gzip, learnGzip, neverGzip, takesGzip } from "./gzip-hosts";

const TIMEOUT_MS = 45_000;

/** No server was reached, or none gave an answer that can be read. */
export class SyncNetworkError extends Error {
  override readonly name = "SyncNetworkError";
}

/** The body is the server's word: whoever reads it is ready for a field that is missing. */
export interface SyncAnswer<Body> {
  status: number;
  headers: { retryAfter: string | null; replayed: boolean };
  json: (Partial<Body> & Partial<SyncRefusal>) | null;
}

/** Gives every answer as data, refusals too, and rejects only with a `SyncNetworkError`. */
export interface SyncTransport {
  /** Takes the body as JSON text. */
  push(body: string): Promise<SyncAnswer<SyncPushResponse>>;
  pull(cursor: number, limit: number, entities?: readonly string[]): Promise<SyncAnswer<SyncPullPage>>;
  status(): Promise<SyncAnswer<SyncServerStatus>>;
  initialDone(): Promise<SyncAnswer<{ lastSeq: number }>>;
  notice(version: string): Promise<SyncAnswer<object>>;
  withdraw(): Promise<SyncAnswer<{ withdrawnAt: string; purgeAfter: string }>>;
  rejoin(version: string): Promise<SyncAnswer<object>>;
}

/** None for a device without a token. Bound to the token and the addresses of now: each round makes its own. */
export async function appTransport(database: LocalDatabase): Promise<SyncTransport | null> {
  const token = (await readSettingsRow(database))?.deviceToken;
  if (!token) return null;
  const bases = await listServerAddresses();
  const get = <Body>(path: string) => request<Body>(bases, { path: `/sync${path}`, token });
  const post = <Body>(path: string, body: string) =>
    request<Body>(bases, { path: `/sync${path}`, token, body });

  return {
    push: async (body) => {
      const cursor = (await readSettingsRow(database))?.syncCursor ?? 0;
      return request(bases, { path: "/sync/push", token, body, mayPack: true, cursor });
    },
    pull: (cursor, limit, entities) => {
      const filter = entities ? `&entities=${entities.map(encodeURIComponent).join(",")}` : "";
      return get(`/pull?cursor=${cursor}&limit=${limit}${filter}`);
    },
    status: () => get("/status"),
    initialDone: () => post("/initial-done", "{}"),
    notice: (version) => post("/notice", JSON.stringify({ version })),
    withdraw: () => post("/withdraw", JSON.stringify({ confirm: "withdraw" })),
    rejoin: (version) => post("/rejoin", JSON.stringify({ confirm: "rejoin", version })),
  };
}

interface Call {
  path: string;
  token: string;
  body?: string;
  mayPack?: boolean;
  /** The last number that the device has pulled: it may prove that the server was set back. */
  cursor?: number;
}

interface RawAnswer {
  status: number;
  headers: Headers;
  text: string;
}

/** Only where nobody answers, or nobody of ours, the next address gets its turn. */
async function request<Body>(bases: readonly string[], call: Call): Promise<SyncAnswer<Body>> {
  let failure = new SyncNetworkError("هیچ آدرس سروری پیکربندی نشده است");
  for (const base of bases) {
    try {
      const { status, headers, text } = await ask(callAddress(base, call.path), call);
      return {
        status,
        headers: {
          retryAfter: headers.get("retry-after"),
          replayed: headers.get("x-sync-replayed") === "1",
        },
        json: parse(text, status),
      };
    } catch (error) {
      failure =
        error instanceof SyncNetworkError
          ? error
          : new SyncNetworkError((error instanceof Error && error.name) || "network");
    }
  }
  throw failure;
}

async function ask(address: string, call: Call): Promise<RawAnswer> {
  const { host } = new URL(address);
  const packed = call.mayPack && call.body && takesGzip(host) ? await gzip(call.body) : null;
  if (packed) {
    const answer = await send(address, call, packed).catch(() => null);
    if (answer && answer.status !== 415 && answer.status !== 400) return answer;
    // Something on the way doesn't get along with packed bodies.
    neverGzip(host);
  }
  return send(address, call);
}

async function send(address: string, { token, body, cursor }: Call, packed?: Uint8Array<ArrayBuffer>) {
  const abort = new AbortController();
  // Another origin would have to permit the header first.
  const isOwn = new URL(address).origin === location.origin;
  const init: RequestInit = {
    method: body === undefined ? "GET" : "POST",
    headers: {
      Accept: "application/json",
      Authorization: `Bearer ${token}`,
      ...(body !== undefined && { "Content-Type": "application/json" }),
      ...(packed && { "Content-Encoding": "gzip" }),
      ...(cursor !== undefined && isOwn && { "X-Sync-Cursor": String(cursor) }),
    },
    ...(body !== undefined && { body: packed ?? body }),
    cache: "no-store",
    signal: abort.signal,
  };
  const exchange = async (): Promise<RawAnswer> => {
    const response = await (packed ? rawFetch(address, init) : fetch(address, init));
    return { status: response.status, headers: response.headers, text: await response.text() };
  };
  const answer = await within(TIMEOUT_MS, abort, exchange());
  learnGzip(new URL(address).host, answer.headers.get("accept-encoding"));
  return answer;
}

function parse(text: string, status: number) {
  if (!text) return null;
  try {
    return JSON.parse(text);
  } catch {
    throw new SyncNetworkError(`پاسخ نامعتبر (HTTP ${status})`);
  }
}
