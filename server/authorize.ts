import { createHash } from "node:crypto";
import type { Context } from "hono";
import { z } from "zod";
import { CallError } from "./errors";
import type { Services } from "./services";

/** The device whose token came with a call. */
export interface Caller {
  deviceId: string;
  accountId: string;
  /** Deleted from another of its devices. Only the ids are left, and nothing may be stored about it any more. */
  isDeleted: boolean;
  /** Only for secrets that must be worthless to whoever reads the database; never to be stored or logged. */
  token: string;
}

const device = z.object({
  id: z.string(),
  account_id: z.string(),
  last_seen_at: z.number(),
  deleted_at: z.number().nullable(),
});
const TEN_MINUTES = 10 * 60_000;

/** Refuses every caller without a valid device token. Each id that the caller sends must then be looked up as the caller's own. */
export async function authorize(context: Context, services: Services): Promise<Caller> {
  const caller = await authorizeIfToken(context, services);
  if (!caller) throw unauthorizedError();
  return caller;
}

/** For calls that store something: refuses a deleted account too. */
export async function authorizeActive(context: Context, services: Services): Promise<Caller> {
  const caller = await authorize(context, services);
  if (caller.isDeleted) throw accountDeletedError();
  return caller;
}

/** For calls that an unregistered device may make too. A token that is sent must be valid all the same. */
export async function authorizeIfToken(
  context: Context,
  { database, now }: Services,
): Promise<Caller | undefined> {
  const header = context.req.header("Authorization");
  if (!header) return undefined;
  const [, token = ""] = /^Bearer +(\S+)$/i.exec(header) ?? [];
  const [row] = await database.select(
    device,
    `SELECT devices.id, account_id, last_seen_at, deleted_at FROM devices JOIN accounts ON accounts.id = account_id
      WHERE token_hash = ? AND revoked_at IS NULL`,
    [hashToken(token)],
  );
  if (!row) throw unauthorizedError();
  const isDeleted = row.deleted_at !== null;
  // Not at every call: idle phones only read. And not more rarely, for teachers see this time.
  if (!isDeleted && now() - row.last_seen_at >= TEN_MINUTES)
    await database.run("UPDATE devices SET last_seen_at = ? WHERE id = ?", [now(), row.id]);
  return { deviceId: row.id, accountId: row.account_id, isDeleted, token };
}

/** A token is 256 random bits, so its bare hash can't be turned back. */
export function hashToken(token: string): string {
  return createHash("sha256").update(token).digest("base64url");
}

export const unauthorizedError = () =>
  new CallError(401, "unauthorized", "این دستگاه از حساب خارج شده است. دوباره وارد شو.");

export const accountDeletedError = () => new CallError(403, "account_deleted", "این حساب حذف شده است.");
