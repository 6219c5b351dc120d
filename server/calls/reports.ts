import type { Context, Hono } from "hono";
import { z } from "zod";
import { authorizeIfToken } from "../authorize";
import { readBody, textUpTo } from "../body";
import { hourlyLimit } from "../hourly-limit";
import type { Services } from "../services";

/** Taken whatever its form, because a device keeps sending a refused report and none behind it gets through. */
const anyText = (length: number) => textUpTo(length).catch("");

const about = { context: anyText(200), platform: anyText(20), appVersion: anyText(50) };
const crashReport = z
  .object({
    ...about,
    kind: anyText(20),
    name: anyText(100),
    message: anyText(400),
    stack: anyText(4000),
    versionCode: z.number().int().nullable().catch(null),
    occurredAt: anyText(40),
  })
  .nullable()
  .catch(null);
const crashes = z.object({ reports: z.array(crashReport).catch([]) });
const feedback = z.object({ ...about, kind: anyText(20), message: anyText(4000) });

const MOST_REPORTS_AT_ONCE = 10;
const MOST_CRASH_REPORTS = 10_000;
const SAME_FEEDBACK = 10 * 60 * 1000;
/** No cap on the table, as crash reports have one: strangers could push out what teachers wrote. */
const MOST_FEEDBACK_AN_HOUR = 30;

/** What devices tell the operator. The ids in the bodies count for nothing: only a token says who is calling. */
export function reportCalls(api: Hono, services: Services) {
  const { database, now } = services;
  const limitFeedback = hourlyLimit(MOST_FEEDBACK_AN_HOUR, services);

  api.post("/crash", async (context) => {
    const caller = await senderOf(context);
    const { reports } = await readBody(context, crashes);
    await database.transaction(async (queries) => {
      for (const report of reports.slice(0, MOST_REPORTS_AT_ONCE)) {
        if (!report) continue;
        const { kind, name, message, stack, platform, appVersion, versionCode } = report;
        const occurredAt = report.occurredAt || new Date(now()).toISOString();
        // The same report may arrive twice.
        await queries.run(
          `INSERT INTO crash_reports (device_id, kind, name, message, stack, context, platform, app_version,
              version_code, occurred_at, received_at)
            SELECT ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ? WHERE NOT EXISTS (SELECT 1 FROM crash_reports
              WHERE occurred_at = ? AND device_id IS NOT DISTINCT FROM ? AND name = ? AND message = ? AND stack = ?)`,
          [
            ...[caller?.deviceId ?? null, kind, name, message, stack, report.context, platform, appVersion],
            ...[versionCode, occurredAt, now()],
            ...[occurredAt, caller?.deviceId ?? null, name, message, stack],
          ],
        );
      }
      // A device in a loop, or somebody without one, must not fill the disk.
      await queries.run("DELETE FROM crash_reports WHERE id <= (SELECT max(id) FROM crash_reports) - ?", [
        MOST_CRASH_REPORTS,
      ]);
    });
    return context.json({});
  });

  api.post("/feedback", async (context) => {
    const caller = await senderOf(context);
    const { kind, message, platform, appVersion, ...sent } = await readBody(context, feedback);
    limitFeedback(context);
    const accountId = caller?.accountId ?? null;
    await database.run(
      `INSERT INTO feedback (account_id, kind, message, context, platform, app_version, received_at)
        SELECT ?, ?, ?, ?, ?, ?, ? WHERE NOT EXISTS (SELECT 1 FROM feedback
          WHERE received_at > ? AND account_id IS NOT DISTINCT FROM ? AND kind = ? AND message = ? AND context = ?)`,
      [
        ...[accountId, kind, message, sent.context, platform, appVersion, now()],
        ...[now() - SAME_FEEDBACK, accountId, kind, message, sent.context],
      ],
    );
    return context.json({});
  });

  /** Whoever has deleted her account is a stranger. */
  async function senderOf(context: Context) {
    const caller = await authorizeIfToken(context, services);
    return caller?.isDeleted ? undefined : caller;
  }
}
