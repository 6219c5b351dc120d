import { appendFile } from "node:fs/promises";
import { join } from "node:path";
import { CallError, log, logFailure } from "./errors";

interface SignInSms {
  phone: string;
  code: string;
}

/** Resolves once the message is on its way, and rejects with the error for the teacher. */
export type SendSms = (message: SignInSms) => Promise<void>;

export const outboxOf = (dataDir: string) => join(dataDir, "outbox.jsonl");

/** Without a gateway the messages land in a file, from which whoever runs the server can read the codes. */
export function writeSmsTo(dataDir: string): SendSms {
  return async (message) => {
    const line = JSON.stringify({ at: new Date().toISOString(), ...message, text: textOf(message) });
    await appendFile(outboxOf(dataDir), `${line}\n`, { mode: 0o600 });
  };
}

/** The gateway is given {phone, code, text} as JSON, and any 2xx status says that it has taken the message. */
export function sendSmsThrough(gatewayUrl: string, patience = 10_000): SendSms {
  return async (message) => {
    const response = await fetch(gatewayUrl, {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify({ ...message, text: textOf(message) }),
      // Followed, a redirect would turn into a GET that sends nothing and succeeds.
      redirect: "manual",
      signal: AbortSignal.timeout(patience),
    }).catch((error) => {
      logFailure("The SMS gateway can't be reached", error);
      throw unavailable();
    });
    await response.body?.cancel();
    if (response.ok) return;
    log(`The SMS gateway refused a message: status ${response.status}`);
    if (response.status >= 500) throw unavailable();
    throw new CallError(503, "sms_failed", "ارسال پیامک ناموفق بود. کمی بعد تلاش کن.");
  };
}

const unavailable = () =>
  new CallError(503, "sms_unavailable", "سرویس پیامک موقتاً در دسترس نیست. کمی بعد تلاش کن.");

const textOf = ({ code }: SignInSms) => `دورویک معلم\nکد ورود: ${code}\nاین کد را به کسی نده.`;
