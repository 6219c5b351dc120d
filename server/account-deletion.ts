import { forgetBackups } from "./backup/backups";
import type { Queries } from "./database/database";

const OWN_DEVICES = "(SELECT id FROM devices WHERE account_id = ?1)";

/** In this order, for some rows name others. */
const DELETIONS = [
  "DELETE FROM sync_rows WHERE account_id = ?1",
  "DELETE FROM sync_answers WHERE account_id = ?1",
  "DELETE FROM sync_notices WHERE account_id = ?1",
  "DELETE FROM sync_accounts WHERE account_id = ?1",
  // A device that has signed in since has left its own marks on the messages that it brought along.
  `DELETE FROM message_reads
    WHERE account_id = ?1 OR message_id IN (SELECT id FROM messages WHERE account_id = ?1)`,
  "DELETE FROM messages WHERE account_id = ?1",
  "DELETE FROM feedback WHERE account_id = ?1",
  `DELETE FROM crash_reports WHERE device_id IN ${OWN_DEVICES}`,
  // Still counted, or whoever deletes her account could have as many texts written as she likes.
  `UPDATE ai_requests SET device_id = NULL, key = '' WHERE device_id IN ${OWN_DEVICES}`,
  "DELETE FROM school_consents WHERE account_id = ?1",
  "DELETE FROM school_persons WHERE account_id = ?1",
  // The offers wait again for whoever proves to own the number.
  `UPDATE school_offers SET answer = NULL, answered_at = NULL, account_id = NULL, device_id = NULL,
    link_id = NULL, classroom_id = NULL WHERE account_id = ?1`,
  "DELETE FROM sign_in_codes WHERE phone = (SELECT phone FROM accounts WHERE id = ?1)",
];

/** Inside a transaction. Gives false when the account was deleted before. */
export async function deleteAccount(queries: Queries, accountId: string, now: number): Promise<boolean> {
  const isNew = await queries.run("UPDATE accounts SET deleted_at = ? WHERE id = ? AND deleted_at IS NULL", [
    now,
    accountId,
  ]);
  if (!isNew) return false;
  await forgetBackups(queries, "account_id = ?", [accountId]);
  for (const deletion of DELETIONS) await queries.run(deletion, [accountId]);

  // Ids and the hashes of tokens stay: by these the other devices learn that the account is gone.
  await queries.run(
    `UPDATE devices SET platform = 'unknown', app_version = '', newest_message = 0, created_at = ?1,
      last_seen_at = ?1, revoked_at = CASE WHEN revoked_at IS NOT NULL THEN CAST(?1 AS BIGINT) END WHERE account_id = ?2`,
    [now, accountId],
  );
  await queries.run("UPDATE accounts SET phone = NULL, teacher_name = NULL, created_at = ? WHERE id = ?", [
    now,
    accountId,
  ]);
  return true;
}
