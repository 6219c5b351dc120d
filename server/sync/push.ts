import { randomUUID } from "node:crypto";
import { z } from "zod";
import type { SyncVerdict } from "@/store/core/wire";
import { isRecord } from "@/store/rules/untrusted";
import type { Queries } from "../database/database";
import type { Encryption } from "../encryption";
import { skipLostNumbers } from "./rules/set-back";
import { type Clocks, takeChanges } from "./rules/take-changes";
import { findActiveAccount } from "./sync-accounts";
import { SyncRows } from "./sync-rows";

interface Batch {
  batchId: string;
  changes: readonly unknown[];
  /** The last number that the device has pulled, if it tells. */
  cursor?: number;
}

interface PushAnswer {
  gen: string;
  results: SyncVerdict[];
  /** The account had sent this batch before, and gets what it was told then. */
  isRepeated: boolean;
}

/** Takes a whole batch, inside a transaction. */
export async function push(
  queries: Queries,
  encryption: Encryption,
  accountId: string,
  { batchId, changes, cursor }: Batch,
  clocks: Clocks,
): Promise<PushAnswer> {
  const found = await findActiveAccount(queries, accountId);
  const [earlier] = await queries.select(
    z.object({ answer: z.string() }),
    "SELECT answer FROM sync_answers WHERE account_id = ? AND batch_id = ?",
    [accountId, batchId],
  );
  if (earlier)
    return { gen: found.gen, results: JSON.parse(encryption.decrypt(earlier.answer)), isRepeated: true };

  const rows = new SyncRows(accountId, queries, encryption);
  const before = await rows.named(changes.filter(isRecord));
  const account = { seq: found.seq, rows: new Map(before) };
  const isSetBack = skipLostNumbers(account, changes, clocks.now, cursor);
  const results = takeChanges(account, changes, clocks);
  await rows.save([...account.rows].flatMap(([key, row]) => (row === before.get(key) ? [] : [row])));
  // Another name for the data tells all the account's devices, as after the operator's command.
  const gen = isSetBack ? randomUUID() : found.gen;
  await queries.run("UPDATE sync_accounts SET seq = ?, gen = ? WHERE account_id = ?", [
    account.seq,
    gen,
    accountId,
  ]);
  await queries.run(
    "INSERT INTO sync_answers (account_id, batch_id, answered_at, answer) VALUES (?, ?, ?, ?)",
    [accountId, batchId, clocks.now, encryption.encrypt(JSON.stringify(results))],
  );
  return { gen, results, isRepeated: false };
}
