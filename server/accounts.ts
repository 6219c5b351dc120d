import { randomUUID } from "node:crypto";
import { z } from "zod";
import { unauthorizedError } from "./authorize";
import type { Queries } from "./database/database";

/** As many devices can use an account at once. */
export const MAX_DEVICES = 3;

export interface Binding {
  phone: string;
  action: "bound" | "already_bound" | "recovered";
  evictedDevices: number;
}

const account = z.object({
  id: z.string(),
  phone: z.string().nullable(),
  deleted_at: z.number().nullable(),
});

/** Ties the device to the account of a phone number that its teacher has proved to own. */
export async function bindPhone(
  queries: Queries,
  deviceId: string,
  phone: string,
  now: number,
): Promise<Binding> {
  const [current] = await queries.select(
    account,
    `SELECT accounts.id, phone, deleted_at FROM accounts JOIN devices ON account_id = accounts.id
      WHERE devices.id = ? AND revoked_at IS NULL`,
    [deviceId],
  );
  if (!current) throw unauthorizedError();
  if (current.phone === phone) return { phone, action: "already_bound", evictedDevices: 0 };

  const isNameless = current.phone === null && current.deleted_at === null;
  const [owner] = await queries.select(
    account,
    "SELECT id, phone, deleted_at FROM accounts WHERE phone = ?",
    [phone],
  );
  if (owner) {
    await moveDevice(queries, deviceId, owner.id);
    if (isNameless) await moveBelongings(queries, current.id, owner.id);
    const evictedDevices = await evictDevices(queries, owner.id, deviceId, now);
    return { phone, action: "recovered", evictedDevices };
  }

  if (isNameless) {
    await queries.run("UPDATE accounts SET phone = ? WHERE id = ?", [phone, current.id]);
  } else {
    const id = randomUUID();
    await queries.run(
      `INSERT INTO accounts (id, phone, teacher_name, created_at)
        SELECT ?, ?, teacher_name, ? FROM accounts WHERE id = ?`,
      [id, phone, now, current.id],
    );
    await moveDevice(queries, deviceId, id);
  }
  return { phone, action: "bound", evictedDevices: 0 };
}

async function moveDevice(queries: Queries, deviceId: string, accountId: string) {
  await queries.run("UPDATE devices SET account_id = ?, newest_message = 0 WHERE id = ?", [
    accountId,
    deviceId,
  ]);
}

/** An account without a phone number can't be entered again: its backups and the answers to its teacher would be lost. */
async function moveBelongings(queries: Queries, from: string, to: string) {
  await queries.run(
    `INSERT INTO message_reads (account_id, message_id, read_at)
      SELECT ?, message_id, read_at FROM message_reads WHERE account_id = ? ON CONFLICT DO NOTHING`,
    [to, from],
  );
  await queries.run("UPDATE messages SET account_id = ? WHERE account_id = ?", [to, from]);
  await queries.run("UPDATE feedback SET account_id = ? WHERE account_id = ?", [to, from]);
  await queries.run("UPDATE backups SET account_id = ? WHERE account_id = ?", [to, from]);
  await queries.run("UPDATE accounts SET teacher_name = NULL WHERE id = ?", [from]);
}

/** Signs out those longest unseen, so that the new device has room. */
function evictDevices(queries: Queries, accountId: string, newDeviceId: string, now: number) {
  return queries.run(
    `UPDATE devices SET revoked_at = ?1 WHERE account_id = ?2 AND revoked_at IS NULL AND id NOT IN (
      SELECT id FROM devices WHERE account_id = ?2 AND revoked_at IS NULL
        ORDER BY id = ?3 DESC, last_seen_at DESC, created_at DESC LIMIT ?4)`,
    [now, accountId, newDeviceId, MAX_DEVICES],
  );
}
