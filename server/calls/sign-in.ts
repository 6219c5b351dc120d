import { createHmac, randomInt, randomUUID, timingSafeEqual } from "node:crypto";
import type { Hono } from "hono";
import { z } from "zod";
import { toLatinDigits } from "@/store/rules/digits";
import { readMobileNumber } from "@/store/rules/mobile-number";
import { type Binding, bindPhone } from "../accounts";
import { authorize, type Caller } from "../authorize";
import { readBody } from "../body";
import type { Queries } from "../database/database";
import { CallError } from "../errors";
import type { Services } from "../services";

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

const CODE_LASTS = 2 * MINUTE;
const MAX_TRIES = 5;
/** So soon a second request is the first one once more: the device has lost the answer. */
const SAME_REQUEST = 30 * SECOND;
const RESEND_AFTER = 60 * SECOND;
interface Limit {
  codes: number;
  within: number;
}
/** For one number from one address: strangers elsewhere must not keep a teacher from signing in. */
const OWN_LIMITS: readonly Limit[] = [
  { codes: 5, within: HOUR },
  { codes: 10, within: DAY },
];
/** For one number from everywhere. With five tries a code, there is one chance in a thousand a day to hit it. */
const PHONE_LIMITS: readonly Limit[] = [{ codes: 20, within: DAY }];
/** A whole school that begins together, or many customers of one telephone company, may share an address. */
const NETWORK_LIMITS: readonly Limit[] = [
  { codes: 200, within: HOUR },
  { codes: 500, within: DAY },
];
/** Five digits can also be guessed over many numbers, so an address has only so many wrong tries a day. */
const MOST_WRONG_TRIES = 100;

const request = z.object({ phone: z.string() });
const verification = z.object({ phone: z.string(), code: z.string() });
const time = z.object({ sent_at: z.number() });
const recentCode = z.object({
  device_id: z.string(),
  sent_at: z.number(),
  wrong_tries: z.number(),
  answer: z.string().nullable(),
});
const guessedCode = z.object({ sent_at: z.number(), wrong_tries: z.number() });
const pendingCode = z.object({
  id: z.string(),
  code_hash: z.string(),
  wrong_tries: z.number(),
  answer: z.string().nullable(),
});

/** A code sent by SMS proves that the teacher owns a phone number, and joins the device to that number's account. */
export function signInCalls(api: Hono, services: Services) {
  const { database, now, sendSms, networkOf } = services;
  const running = new Map<string, Promise<void>>();

  api.post("/auth/otp/request", async (context) => {
    const caller = await authorize(context, services);
    const phone = readPhone((await readBody(context, request)).phone);
    const key = `${caller.deviceId} ${phone}`;
    const sending =
      running.get(key) ?? sendCode(caller, phone, networkOf(context)).finally(() => running.delete(key));
    running.set(key, sending);
    await sending;
    return context.json({ phone, resendAfter: RESEND_AFTER / SECOND });
  });

  api.post("/auth/otp/verify", async (context) => {
    const caller = await authorize(context, services);
    const body = await readBody(context, verification);
    const phone = readPhone(body.phone);
    const code = toLatinDigits(body.code).trim();
    if (!/^\d{5}$/.test(code)) throw new CallError(400, "invalid_code", "کد پنج‌رقمی را وارد کن.");
    // A refusal is given back, not thrown: the wrong try must stay counted.
    const outcome = await database.transaction((queries) => verify(queries, caller, phone, code));
    if (outcome instanceof CallError) throw outcome;
    return context.json(outcome);
  });

  async function sendCode(caller: Caller, phone: string, network: string) {
    const id = randomUUID();
    const code = String(randomInt(100_000)).padStart(5, "0");
    const isNew = await database.transaction(async (queries) => {
      if (await isRepeated(queries, caller, phone)) return false;
      await checkLimits(queries, phone, network);
      await queries.run(
        `INSERT INTO sign_in_codes (id, phone, device_id, network, code_hash, sent_at) VALUES (?, ?, ?, ?, ?, ?)`,
        [id, phone, caller.deviceId, network, hashCode(caller, phone, code), now()],
      );
      return true;
    });
    if (!isNew) return;
    try {
      await sendSms({ phone, code });
    } catch (error) {
      // No message, so nothing to wait for and nothing to count, unless somebody has been guessing meanwhile.
      await database.run("DELETE FROM sign_in_codes WHERE id = ? AND wrong_tries = 0", [id]);
      throw error;
    }
  }

  async function isRepeated(queries: Queries, { deviceId }: Caller, phone: string): Promise<boolean> {
    const recent = await queries.select(
      recentCode,
      "SELECT device_id, sent_at, wrong_tries, answer FROM sign_in_codes WHERE phone = ? AND sent_at > ? ORDER BY sent_at DESC",
      [phone, now() - RESEND_AFTER],
    );
    const own = recent.find((code) => code.device_id === deviceId);
    const isUsedUp = own && own.wrong_tries >= MAX_TRIES;
    if (own && !isUsedUp && now() - own.sent_at < SAME_REQUEST) return true;
    // Whoever has just proved to own the number may go on with the next device at once.
    const open = own ?? recent.find((code) => code.answer === null);
    if (!open) return false;
    throw new CallError(429, "resend_too_soon", "کمی صبر کن و دوباره تلاش کن.", {
      retryAfter: secondsOf(open.sent_at + RESEND_AFTER - now()),
    });
  }

  async function checkLimits(queries: Queries, phone: string, network: string) {
    const phoneWait = Math.max(
      await waitFor(queries, "phone = ? AND network = ?", [phone, network], OWN_LIMITS),
      await waitFor(queries, "phone = ?", [phone], PHONE_LIMITS),
    );
    if (phoneWait > 0)
      throw new CallError(429, "phone_rate_limited", "برای این شماره درخواست زیاد بوده. کمی بعد تلاش کن.", {
        retryAfter: secondsOf(phoneWait),
      });
    const networkWait = Math.max(
      await waitFor(queries, "network = ?", [network], NETWORK_LIMITS),
      await waitAfterGuessing(queries, network),
    );
    if (networkWait > 0)
      throw new CallError(429, "ip_rate_limited", "از این شبکه درخواست زیاد بوده. کمی بعد تلاش کن.", {
        retryAfter: secondsOf(networkWait),
      });
  }

  /** How long until every limit has room for one more code. */
  async function waitFor(
    queries: Queries,
    which: "phone = ? AND network = ?" | "phone = ?" | "network = ?",
    values: string[],
    limits: readonly Limit[],
  ): Promise<number> {
    let wait = 0;
    for (const { codes, within } of limits) {
      const [oldest] = await queries.select(
        time,
        `SELECT sent_at FROM sign_in_codes WHERE ${which} AND sent_at > ? ORDER BY sent_at DESC LIMIT 1 OFFSET ?`,
        [...values, now() - within, codes - 1],
      );
      if (oldest) wait = Math.max(wait, oldest.sent_at + within - now());
    }
    return wait;
  }

  /** A code that was accepted in the end was typed by its teacher. */
  async function waitAfterGuessing(queries: Queries, network: string): Promise<number> {
    const guessed = await queries.select(
      guessedCode,
      `SELECT sent_at, wrong_tries FROM sign_in_codes
        WHERE network = ? AND sent_at > ? AND wrong_tries > 0 AND answer IS NULL ORDER BY sent_at DESC`,
      [network, now() - DAY],
    );
    let tries = 0;
    for (const { sent_at, wrong_tries } of guessed) {
      tries += wrong_tries;
      if (tries >= MOST_WRONG_TRIES) return sent_at + DAY - now();
    }
    return 0;
  }

  async function verify(
    queries: Queries,
    caller: Caller,
    phone: string,
    code: string,
  ): Promise<Binding | CallError> {
    const [pending] = await queries.select(
      pendingCode,
      `SELECT id, code_hash, wrong_tries, answer FROM sign_in_codes
        WHERE phone = ? AND device_id = ? AND sent_at > ? ORDER BY sent_at DESC LIMIT 1`,
      [phone, caller.deviceId, now() - CODE_LASTS],
    );
    if (!pending) return new CallError(410, "otp_expired", "کد منقضی شده. کد تازه بگیر.");
    if (pending.wrong_tries >= MAX_TRIES)
      return new CallError(429, "too_many_attempts", "تعداد تلاش زیاد شد. کد تازه بگیر.");

    if (!isSameHash(pending.code_hash, hashCode(caller, phone, code))) {
      await queries.run("UPDATE sign_in_codes SET wrong_tries = wrong_tries + 1 WHERE id = ?", [pending.id]);
      return new CallError(400, "otp_invalid", "کد واردشده درست نیست.", {
        attemptsRemaining: MAX_TRIES - pending.wrong_tries - 1,
      });
    }
    const answer = await bindPhone(queries, caller.deviceId, phone, now());
    // The first answer was lost on its way.
    if (pending.answer && answer.action === "already_bound") return JSON.parse(pending.answer);
    await queries.run("UPDATE sign_in_codes SET answer = ? WHERE id = ?", [
      JSON.stringify(answer),
      pending.id,
    ]);
    return answer;
  }
}

/** No limit reaches further back. */
export function forgetOldCodes({ database, now }: Services) {
  return database.run("DELETE FROM sign_in_codes WHERE sent_at <= ?", [now() - DAY]);
}

function readPhone(text: string): string {
  const phone = readMobileNumber(text);
  if (!phone) throw new CallError(400, "invalid_phone", "شماره موبایل درست نیست.");
  return phone;
}

/** The token is the key: five digits alone would be found by trying, and the database doesn't hold the token. */
function hashCode({ token }: Caller, phone: string, code: string): string {
  return createHmac("sha256", token).update(`${phone} ${code}`).digest("base64url");
}

function isSameHash(a: string, b: string): boolean {
  return a.length === b.length && timingSafeEqual(Buffer.from(a), Buffer.from(b));
}

const secondsOf = (milliseconds: number) => Math.ceil(milliseconds / SECOND);
