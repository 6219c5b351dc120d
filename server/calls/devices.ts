import { randomBytes, randomUUID } from "node:crypto";
import type { Hono } from "hono";
import { z } from "zod";
import { MAX_DEVICES } from "../accounts";
import { authorize, authorizeActive, hashToken } from "../authorize";
import { readBody, textUpTo } from "../body";
import { CallError } from "../errors";
import { hourlyLimit } from "../hourly-limit";
import type { Services } from "../services";

const teacherName = textUpTo(200);
const registration = z.object({
  platform: z.enum(["android", "ios", "web", "unknown"]),
  appVersion: textUpTo(50),
  teacherName: teacherName.optional(),
});
const naming = z.object({ teacherName: teacherName.refine((name) => name !== "") });
const revocation = z.object({ deviceId: z.string(), logout: z.boolean().default(false) });
const deviceRow = z.object({ id: z.string(), platform: z.string(), last_seen_at: z.number() });

/** More than any school reaches that begins together. */
const MOST_REGISTRATIONS_AN_HOUR = 600;

/** The devices of an account: how they come, who they are and how they go. */
export function deviceCalls(api: Hono, services: Services) {
  const { database, now } = services;
  const limitRegistrations = hourlyLimit(MOST_REGISTRATIONS_AN_HOUR, services);

  api.post("/device/register", async (context) => {
    const { platform, appVersion, teacherName } = await readBody(context, registration);
    limitRegistrations(context);
    const [deviceId, accountId] = [randomUUID(), randomUUID()];
    const token = randomBytes(32).toString("base64url");
    await database.transaction(async (queries) => {
      await queries.run("INSERT INTO accounts (id, teacher_name, created_at) VALUES (?, ?, ?)", [
        accountId,
        teacherName || null,
        now(),
      ]);
      await queries.run(
        `INSERT INTO devices (id, account_id, token_hash, platform, app_version, created_at, last_seen_at)
          VALUES (?, ?, ?, ?, ?, ?, ?)`,
        [deviceId, accountId, hashToken(token), platform, appVersion, now(), now()],
      );
    });
    return context.json({ deviceId, token });
  });

  api.post("/account/teacher-name", async (context) => {
    const { accountId } = await authorizeActive(context, services);
    const { teacherName } = await readBody(context, naming);
    await database.run("UPDATE accounts SET teacher_name = ? WHERE id = ?", [teacherName, accountId]);
    return context.json({});
  });

  api.get("/devices", async (context) => {
    const { accountId, deviceId } = await authorize(context, services);
    const rows = await database.select(
      deviceRow,
      `SELECT id, platform, last_seen_at FROM devices WHERE account_id = ? AND revoked_at IS NULL
        ORDER BY id = ? DESC, last_seen_at DESC`,
      [accountId, deviceId],
    );
    const devices = rows.map(({ id, platform, last_seen_at }) => ({
      id,
      platform,
      isCurrent: id === deviceId,
      lastSeenAt: new Date(last_seen_at).toISOString(),
    }));
    return context.json({ devices, limit: MAX_DEVICES });
  });

  api.post("/devices/revoke", async (context) => {
    const caller = await authorize(context, services);
    const { deviceId, logout } = await readBody(context, revocation);
    if (deviceId === caller.deviceId && !logout)
      throw new CallError(409, "cannot_revoke_current", "نمی‌توانی همین دستگاه را خارج کنی.");
    // A device that is out already counts as found: the call may arrive twice.
    const found = await database.run(
      "UPDATE devices SET revoked_at = coalesce(revoked_at, ?) WHERE id = ? AND account_id = ?",
      [now(), deviceId, caller.accountId],
    );
    if (!found) throw new CallError(404, "device_not_found", "این دستگاه پیدا نشد.");
    return context.json({});
  });
}
