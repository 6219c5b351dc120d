import type { Hono } from "hono";
import { z } from "zod";
import { authorize } from "../authorize";
import { readBody } from "../body";
import { CallError } from "../errors";
import type { Services } from "../services";

const MOST_MESSAGES = 50;

/** Of the messages for everybody, a new teacher gets those of the last weeks and not the whole past, a deleted account none. Takes the account twice. */
const IN_INBOX = `(messages.account_id = ? OR messages.account_id IS NULL AND
  published_at > (SELECT created_at FROM accounts WHERE id = ? AND deleted_at IS NULL) - ${30 * 24 * 60 * 60 * 1000})`;

const message = z.object({
  id: z.number(),
  title: z.string(),
  body: z.string(),
  severity: z.string(),
  is_reply: z.number(),
  read_at: z.number().nullable(),
});
const reading = z.object({ id: z.string().optional() });

export function messageCalls(api: Hono, services: Services) {
  const { database, now } = services;

  api.get("/messages", async (context) => {
    const { accountId, deviceId } = await authorize(context, services);
    const rows = await database.select(
      message,
      `SELECT id, title, body, severity, messages.account_id IS NOT NULL AS is_reply, read_at
        FROM messages LEFT JOIN message_reads ON message_id = id AND message_reads.account_id = ?
        WHERE ${IN_INBOX} ORDER BY id DESC LIMIT ${MOST_MESSAGES}`,
      [accountId, accountId, accountId],
    );
    const newest = rows[0]?.id ?? 0;
    await database.run("UPDATE devices SET newest_message = ? WHERE id = ? AND newest_message < ?", [
      newest,
      deviceId,
      newest,
    ]);
    const messages = rows.map(({ id, title, body, severity, is_reply, read_at }) => ({
      id: String(id),
      title,
      body,
      severity,
      isSupportReply: is_reply === 1,
      readAt: read_at === null ? null : new Date(read_at).toISOString(),
    }));
    return context.json({ messages });
  });

  api.post("/messages/read", async (context) => {
    const { accountId, deviceId } = await authorize(context, services);
    const { id } = await readBody(context, reading);
    // "All" are those that the device has been given: one published since then hasn't been seen by anybody.
    const chosen =
      id === undefined ? "id <= (SELECT newest_message FROM devices WHERE id = ?)" : "CAST(id AS TEXT) = ?";
    const found = await database.run(
      `INSERT INTO message_reads (account_id, message_id, read_at)
        SELECT ?, id, ? FROM messages WHERE ${IN_INBOX} AND ${chosen}
        ON CONFLICT (account_id, message_id) DO UPDATE SET read_at = message_reads.read_at`,
      [accountId, now(), accountId, accountId, id ?? deviceId],
    );
    if (id !== undefined && !found) throw new CallError(404, "message_not_found", "این پیام پیدا نشد.");
    return context.json({});
  });
}
