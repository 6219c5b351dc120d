import { randomUUID } from "node:crypto";
import { z } from "zod";
import { accountDeletedError, unauthorizedError } from "../authorize";
import type { Queries } from "../database/database";
import { CallError } from "../errors";
import { NUMBERS_SKIPPED, seqAfterSetBack } from "./rules/set-back";

const account = z.object({
  phone: z.string().nullable(),
  deleted_at: z.number().nullable(),
  seq: z.number().nullable(),
  gen: z.string().nullable(),
  withdrawn_at: z.number().nullable(),
});

interface SyncAccount {
  /** The last number given. */
  seq: number;
  /** Names the data that are here: another one tells the devices that they were replaced. */
  gen: string;
  withdrawnAt: number | null;
}

/** What synchronisation knows of the account. Refuses one that may not synchronise at all. */
export async function findSyncAccount(queries: Queries, accountId: string): Promise<SyncAccount> {
  const [found] = await queries.select(
    account,
    `SELECT phone, deleted_at, seq, gen, withdrawn_at
      FROM accounts LEFT JOIN sync_accounts ON account_id = accounts.id WHERE accounts.id = ?`,
    [accountId],
  );
  if (found?.deleted_at) throw accountDeletedError();
  // A device that was signed out has a nameless account now. Its teacher must sign in before anything is sent.
  if (!found?.phone) throw unauthorizedError();
  if (found.gen !== null) return { seq: found.seq ?? 0, gen: found.gen, withdrawnAt: found.withdrawn_at };

  await queries.run("INSERT INTO sync_accounts (account_id, gen) VALUES (?, ?) ON CONFLICT DO NOTHING", [
    accountId,
    randomUUID(),
  ]);
  return findSyncAccount(queries, accountId);
}

/**
 * A device knows of a number that the account hasn't given yet: the database was set back to a copy, and nobody has
 * told. From now on all the account's devices learn of it, as after the operator's command.
 */
export async function noteSetBack(
  queries: Queries,
  accountId: string,
  cursor: number,
  now: number,
): Promise<void> {
  await queries.run("UPDATE sync_accounts SET gen = ?, seq = ? WHERE account_id = ? AND seq < ?", [
    randomUUID(),
    seqAfterSetBack(cursor, now),
    accountId,
    cursor,
  ]);
}

/**
 * Tells the devices of all accounts, and how many accounts there are. The seconds since 1970 count too: when the same
 * copy comes back a second time, its accounts must not give again the numbers that they gave after the first.
 */
export function tellOfSetBack(queries: Queries, now: number): Promise<number> {
  return queries.run(
    `UPDATE sync_accounts SET gen = ?1 || account_id,
      seq = CASE WHEN seq + ?2 > ?3 THEN seq + ?2 ELSE ?3 END`,
    [`${randomUUID()} `, NUMBERS_SKIPPED, Math.floor(now / 1000)],
  );
}

/** The same for calls that need data on the server. */
export async function findActiveAccount(queries: Queries, accountId: string): Promise<SyncAccount> {
  const account = await findSyncAccount(queries, accountId);
  if (account.withdrawnAt === null) return account;
  throw new CallError(403, "sync_withdrawn", "نگهداری اطلاعات این حساب روی سرور پس گرفته شده است.");
}
