import { randomUUID } from "node:crypto";
import { promisify } from "node:util";
import { gzip } from "node:zlib";
import type { Context, Hono } from "hono";
import { z } from "zod";
import type { SyncPullPage, SyncPushResponse, SyncServerStatus } from "@/store/core/wire";
import { isRecordEntity, isSheetEntity } from "@/store/rules/sync-entities";
import { authorize, type Caller } from "../authorize";
import { readBody, textUpTo, tooLargeError } from "../body";
import type { Queries } from "../database/database";
import { CallError } from "../errors";
import type { Services } from "../services";
import { acceptedEncodings } from "../site/site";
import { push } from "../sync/push";
import { pulledChangeOf } from "../sync/rules/stored-rows";
import { PUSH_LIMITS } from "../sync/rules/take-changes";
import { findActiveAccount, findSyncAccount, noteSetBack } from "../sync/sync-accounts";
import { SyncRows } from "../sync/sync-rows";
import { forgetWithdrawnData, purgeTime } from "../sync/withdrawal";

const MOST_ROWS = 500;
const NO_ROWS = { rows: [], hasMore: false };

const batch = z.object({
  batchId: z.string().min(1).max(100),
  deviceTime: z.unknown(),
  changes: z.array(z.unknown()),
});
const noticeVersion = textUpTo(50).refine((version) => version !== "");
const notice = z.object({ version: noticeVersion });
const withdrawal = z.object({ confirm: z.literal("withdraw") });
const rejoining = z.object({ confirm: z.literal("rejoin"), version: noticeVersion });

/** The teacher's records, kept for all her devices. */
export function syncCalls(api: Hono, services: Services) {
  const { database, encryption, now } = services;

  // Tells the devices that bodies may come packed.
  api.use("/sync/*", async (context, next) => {
    await next();
    context.header("Accept-Encoding", "gzip");
  });

  api.get("/sync/status", async (context) => {
    const { rows, withdrawnAt } = await callerOf(context, findSyncAccount);
    const { hasRecords, ...counts } = await rows.live();
    const withdrawn = withdrawnAt !== null;
    return context.json({
      hasServerData: hasRecords && !withdrawn,
      counts,
      lastSeq: await rows.lastSeq(),
      withdrawn,
      serverTime: timeText(now()),
    } satisfies SyncServerStatus);
  });

  api.post("/sync/push", async (context) => {
    const { accountId } = await callerOf(context);
    const { batchId, deviceTime, changes } = await readBody(context, batch);
    if (changes.length > PUSH_LIMITS.maxChanges) throw tooLargeError();

    const time = now();
    const clockSkewMs = time - (Date.parse(String(deviceTime)) || time);
    const cursor = readNumber(context.req.header("X-Sync-Cursor"));
    const { gen, results, isRepeated } = await database.transaction(
      (queries) =>
        push(queries, encryption, accountId, { batchId, changes, cursor }, { now: time, clockSkewMs }),
      "repeatable read",
    );
    if (isRepeated) context.header("X-Sync-Replayed", "1");
    return context.json({
      processed: results.length,
      results,
      serverTime: timeText(time),
      clockSkewMs,
      gen,
      limits: PUSH_LIMITS,
    } satisfies SyncPushResponse);
  });

  api.get("/sync/pull", async (context) => {
    const { accountId, rows, seq, gen } = await callerOf(context);
    const entities = context.req.query("entities")?.split(",").sort();
    if (entities && !entities.every((entity) => isRecordEntity(entity) || isSheetEntity(entity)))
      throw new CallError(400, "unknown_entity", "سرور این نوع اطلاعات را نمی‌شناسد.");
    const cursor = readNumber(context.req.query("cursor")) ?? 0;
    if (cursor > seq) {
      await noteSetBack(database, accountId, cursor, now());
      throw new CallError(409, "cursor_ahead", "سرور هنوز به این شماره نرسیده است.");
    }

    const limit = Math.min(readNumber(context.req.query("limit")) || MOST_ROWS, MOST_ROWS);
    // Most pulls are those of idle phones, which have everything.
    const page = cursor === seq ? NO_ROWS : await rows.page(cursor, limit, entities);
    const answer: SyncPullPage = {
      changes: page.rows.map(pulledChangeOf),
      nextCursor: page.rows.at(-1)?.seq ?? cursor,
      hasMore: page.hasMore,
      lastSeq: await rows.lastSeq(),
      serverTime: timeText(now()),
      gen,
      ...(entities && { entities }),
    };
    const isPacked = acceptedEncodings(context.req.header("Accept-Encoding")).includes("gzip");
    if (page.rows.length === 0 || !isPacked) return context.json(answer);
    const headers = { "Content-Type": "application/json", "Content-Encoding": "gzip" };
    return context.body(await promisify(gzip)(JSON.stringify(answer), { level: 1 }), 200, headers);
  });

  api.post("/sync/initial-done", async (context) => {
    const { rows } = await callerOf(context);
    return context.json({ lastSeq: await rows.lastSeq() });
  });

  api.post("/sync/notice", async (context) => {
    const caller = await callerOf(context);
    const { version } = await readBody(context, notice);
    await keepNotice(database, caller, version);
    return context.json({});
  });

  api.post("/sync/withdraw", async (context) => {
    const { accountId, ...account } = await callerOf(context, findSyncAccount);
    await readBody(context, withdrawal);
    const withdrawnAt = account.withdrawnAt ?? now();
    await database.run("UPDATE sync_accounts SET withdrawn_at = ? WHERE account_id = ?", [
      withdrawnAt,
      accountId,
    ]);
    return context.json({ withdrawnAt: timeText(withdrawnAt), purgeAfter: timeText(purgeTime(withdrawnAt)) });
  });

  api.post("/sync/rejoin", async (context) => {
    const caller = await callerOf(context, findSyncAccount);
    if (caller.withdrawnAt === null) throw notWithdrawnError();
    const { version } = await readBody(context, rejoining);
    await forgetWithdrawnData(services, caller.accountId);
    await database.transaction(async (queries) => {
      const hasReturned = await queries.run(
        "UPDATE sync_accounts SET withdrawn_at = NULL, gen = ? WHERE account_id = ? AND withdrawn_at IS NOT NULL",
        [randomUUID(), caller.accountId],
      );
      if (!hasReturned) throw notWithdrawnError();
      await keepNotice(queries, caller, version);
    });
    return context.json({});
  });

  /** The caller and her account, which only some calls may find withdrawn. */
  async function callerOf(context: Context, find = findActiveAccount) {
    const caller = await authorize(context, services);
    const account = await find(database, caller.accountId);
    return { ...caller, ...account, rows: new SyncRows(caller.accountId, database, encryption) };
  }

  function keepNotice(queries: Queries, { accountId, deviceId }: Caller, version: string) {
    return queries.run(
      `INSERT INTO sync_notices (account_id, version, device_id, accepted_at) VALUES (?, ?, ?, ?)
        ON CONFLICT (account_id, version, device_id) DO UPDATE SET accepted_at = excluded.accepted_at`,
      [accountId, version, deviceId, now()],
    );
  }
}

const notWithdrawnError = () =>
  new CallError(409, "sync_not_withdrawn", "نگهداری اطلاعات این حساب پس گرفته نشده بود.");
const timeText = (milliseconds: number) => new Date(milliseconds).toISOString();
const readNumber = (text = "") => (/^\d{1,15}$/.test(text) ? Number(text) : undefined);
