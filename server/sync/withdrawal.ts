import { z } from "zod";
import type { Services } from "../services";
import { findSyncAccount } from "./sync-accounts";
import { SyncRows } from "./sync-rows";

const ANSWERS_AT_ONCE = 200;
const DAYS_30 = 30 * 24 * 60 * 60 * 1000;

/** Until then a withdrawn account's data are still here. */
export const purgeTime = (withdrawnAt: number) => withdrawnAt + DAYS_30;

/** Piece by piece, so that other calls get their turn; stops when the teacher has returned meanwhile. */
export async function forgetWithdrawnData({ database, encryption }: Services, accountId: string) {
  let isDone = false;
  while (!isDone)
    isDone = await database.transaction(async (queries) => {
      const { withdrawnAt } = await findSyncAccount(queries, accountId);
      if (withdrawnAt === null) return true;
      await queries.run("DELETE FROM sync_answers WHERE account_id = ?", [accountId]);
      return !(await new SyncRows(accountId, queries, encryption).forgetSome());
    });
}

/** What the daily clean-up does for synchronisation. */
export async function forgetLongWithdrawn(services: Services) {
  const accounts = await services.database.select(
    z.object({ account_id: z.string() }),
    "SELECT account_id FROM sync_accounts WHERE withdrawn_at <= ?",
    [services.now() - DAYS_30],
  );
  for (const { account_id } of accounts) await forgetWithdrawnData(services, account_id);
}

/** After that a repeated batch is judged anew, which does no harm. */
export async function forgetOldAnswers({ database, now }: Services) {
  // Piece by piece, so that other calls get their turn.
  let deleted: number;
  do
    deleted = await database.run(
      `DELETE FROM sync_answers WHERE (account_id, batch_id) IN
        (SELECT account_id, batch_id FROM sync_answers WHERE answered_at <= ? LIMIT ${ANSWERS_AT_ONCE})`,
      [now() - DAYS_30],
    );
  while (deleted > 0);
}
