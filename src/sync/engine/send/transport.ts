import type { LocalDatabase } from "@/store/core/db";
import type { SyncPullPage, SyncPushResponse, SyncRefusal, SyncServerStatus } from "../wire";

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
export async function appTransport(_database: LocalDatabase): Promise<SyncTransport | null> {
  return null;
}
