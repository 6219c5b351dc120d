import { randomBytes, randomUUID } from "node:crypto";
import { type Context, Hono } from "hono";
import { z } from "zod";
import { authorize, authorizeActive, hashToken } from "../authorize";
import {
  forgetBackups,
  forgetSurplusBackups,
  listBackups,
  removeForgottenContainers,
} from "../backup/backups";
import {
  addressExpiredError,
  hasRoomForBackups,
  measureContainer,
  readContainer,
  writeContainer,
} from "../backup/containers";
import { readBody, textUpTo, tooLargeError } from "../body";
import type { Queries } from "../database/database";
import { CallError, internalError, logFailure } from "../errors";
import { hourlyLimit } from "../hourly-limit";
import type { Services } from "../services";

const MAX_BYTES = 50 * 1024 ** 2;
const ADDRESS_LASTS = 15 * 60_000;

const ANNOUNCEMENT_BYTES = 10_000;
/** Whoever has no number needs none to come back as somebody else. */
const MOST_NAMELESS_AN_HOUR = 60;

const phoneRow = z.object({ phone: z.string().nullable() });
const announcement = z.object({
  sizeBytes: z.number().int().positive(),
  schemaVersion: z.number().int(),
  appVersion: textUpTo(50),
  entityCounts: z.record(z.string(), z.number()),
});
const commitment = z.object({ backupId: z.string(), checksum: z.string().regex(/^[0-9a-f]{64}$/) });
const choice = z.object({ backupId: z.string().optional() });
const announced = z.object({ size_bytes: z.number(), checksum: z.string().nullable() });
const secret = z.object({ encryption_key: z.string() });
const admitted = z.object({ id: z.string(), size_bytes: z.number() });

/** Backups of whole devices. The containers go to and from addresses of their own, good for whoever has been given one. */
export function backupCalls(api: Hono, services: Services) {
  const { database, encryption, dataDir, now } = services;
  const limitNameless = hourlyLimit(MOST_NAMELESS_AN_HOUR, services);

  api.get("/backup/status", async (context) => {
    const { accountId } = await authorize(context, services);
    const backups = await listBackups(database, accountId);
    return context.json({ latest: backups[0] ?? null, backups });
  });

  api.post("/backup/upload-url", async (context) => {
    const { accountId } = await authorizeActive(context, services);
    const { sizeBytes, schemaVersion, appVersion, entityCounts } = await readBody(
      context,
      announcement,
      ANNOUNCEMENT_BYTES,
    );
    if (sizeBytes > MAX_BYTES) throw new CallError(413, "backup_too_large", "حجم پشتیبان بیش از اندازه است.");
    if (!(await hasRoomForBackups(dataDir)))
      throw new CallError(503, "storage_not_configured", "سرور الان جایی برای پشتیبان ندارد.");

    const [account] = await database.select(phoneRow, "SELECT phone FROM accounts WHERE id = ?", [accountId]);
    const isNameless = !account?.phone;
    if (isNameless) limitNameless(context);

    const [backupId, encryptionKey] = [randomUUID(), randomBytes(32).toString("hex")];
    const uploadUrl = await database.transaction(async (queries) => {
      if (isNameless) await forgetBackups(queries, "account_id = ? AND committed_at IS NULL", [accountId]);
      await queries.run(
        `INSERT INTO backups (id, account_id, size_bytes, schema_version, app_version, entity_counts,
            encryption_key, created_at) VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
        [
          ...[backupId, accountId, sizeBytes, schemaVersion, appVersion, JSON.stringify(entityCounts)],
          ...[encryption.encrypt(encryptionKey), now()],
        ],
      );
      return openAddress(queries, backupId);
    });
    if (isNameless) await removeForgottenContainers(services);
    return context.json({ uploadUrl, backupId, encryptionKey, maxBytes: MAX_BYTES });
  });

  api.post("/backup/commit", async (context) => {
    const { accountId } = await authorizeActive(context, services);
    const { backupId, checksum } = await readBody(context, commitment);
    const [backup] = await database.select(
      announced,
      "SELECT size_bytes, checksum FROM backups WHERE id = ? AND account_id = ?",
      [backupId, accountId],
    );
    if (!backup) throw uploadNotFoundError();
    // The call may arrive twice.
    const received = backup.checksum
      ? { sizeBytes: backup.size_bytes, checksum: backup.checksum }
      : await measureContainer(dataDir, backupId);
    if (received?.sizeBytes !== backup.size_bytes || received.checksum !== checksum)
      throw new CallError(409, "size_mismatch", "پشتیبان کامل به سرور نرسید. دوباره تلاش کن.");

    const backups = await database.transaction(async (queries) => {
      await queries.run(
        "UPDATE backups SET checksum = ?, committed_at = ? WHERE id = ? AND committed_at IS NULL",
        [checksum, now(), backupId],
      );
      await forgetSurplusBackups(queries, accountId);
      return listBackups(queries, accountId);
    });
    await removeForgottenContainers(services);
    const committed = backups.find((other) => other.backupId === backupId);
    if (!committed) throw uploadNotFoundError();
    return context.json(committed);
  });

  api.post("/backup/download-url", async (context) => {
    const { accountId } = await authorize(context, services);
    const { backupId } = await readBody(context, choice);
    const backups = await listBackups(database, accountId);
    const backup = backupId === undefined ? backups[0] : backups.find((other) => other.backupId === backupId);
    const [key] = await database.select(secret, "SELECT encryption_key FROM backups WHERE id = ?", [
      backup?.backupId ?? null,
    ]);
    if (!backup || !key) throw new CallError(404, "backup_not_found", "این پشتیبان روی سرور نیست.");
    const downloadUrl = await openAddress(database, backup.backupId);
    return context.json({ ...backup, downloadUrl, encryptionKey: encryption.decrypt(key.encryption_key) });
  });

  const containers = new Hono();

  containers.put("/", async (context) => {
    const { id, size_bytes } = await admit(context, "committed_at IS NULL");
    // Refused before it is read: breaking off in the middle would cost the phone its connection and the answer.
    if (Number(context.req.header("Content-Length")) > size_bytes) throw tooLargeError();
    await writeContainer(dataDir, id, context.req.raw.body, size_bytes);
    return context.body(null, 200);
  });

  containers.get("/", async (context) => {
    const { id, size_bytes } = await admit(context, "committed_at IS NOT NULL");
    context.header("Content-Type", "application/octet-stream");
    context.header("Content-Length", String(size_bytes));
    return context.body(readContainer(dataDir, id));
  });

  /** The application shows the beginning of the answer as it is. */
  containers.onError((error, context) => {
    const refusal = error instanceof CallError ? error : internalError();
    // A phone whose network breaks off is no failure.
    if (refusal !== error && !context.req.raw.signal.aborted) logFailure("A backup can't be moved", error);
    return context.text(refusal.message, refusal.status);
  });
  api.route("/backup/container", containers);

  /** Relative to the call that answers it: behind a proxy the server doesn't know its own address. */
  async function openAddress(queries: Queries, backupId: string): Promise<string> {
    const key = randomBytes(32).toString("base64url");
    await queries.run("INSERT INTO backup_keys (key_hash, backup_id, expires_at) VALUES (?, ?, ?)", [
      hashToken(key),
      backupId,
      now() + ADDRESS_LASTS,
    ]);
    // In the query, for paths get into the log.
    return `container?key=${key}`;
  }

  async function admit(context: Context, condition: string) {
    const [backup] = await database.select(
      admitted,
      `SELECT id, size_bytes FROM backups JOIN backup_keys ON backup_id = id
        WHERE key_hash = ? AND expires_at > ? AND ${condition}`,
      [hashToken(context.req.query("key") ?? ""), now()],
    );
    if (!backup) throw addressExpiredError();
    return backup;
  }
}

const uploadNotFoundError = () =>
  new CallError(404, "upload_not_found", "این پشتیبان به سرور نرسیده است. دوباره تلاش کن.");
