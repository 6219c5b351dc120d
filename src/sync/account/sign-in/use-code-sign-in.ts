import { useEffect, useId, useState } from "react";
import { currentTime } from "@/platform/clock";
import type { AuthFailure } from "@/shell/server/auth-service";
import type { BoundPhone, SentCode } from "@/shell/server/device-answers";
import { useOtpAutofill } from "@/shell/server/use-otp-autofill";
import { db } from "@/store/core/db";
import { acknowledgeNotice } from "@/store/core/settings-row";
import { toPersianDigits } from "@/store/rules/digits";
import { useIsShown } from "./use-is-shown";

type Answer<Data, Code> = { ok: true; data: Data } | (Omit<AuthFailure, "error"> & { error: Code });

interface CodeSignInOptions<Code extends string> {
  /** True while the code is asked for: only then is the SMS looked for. */
  isCodeShown: boolean;
  messages: Readonly<Record<Code, string>>;
  request(phone: string): Promise<Answer<SentCode, Code>>;
  verify(phone: string, code: string): Promise<Answer<BoundPhone, Code>>;
  onSent(): void;
  /** The fields stay busy until it has ended. */
  onVerified(bound: BoundPhone): unknown;
}

/** What was typed is at fault. After every other failure the same number or code may do. */
const TYPING_FAULTS: ReadonlySet<string> = new Set([
  "invalid_phone",
  "invalid_code",
  "otp_invalid",
  "otp_expired",
]);

export type CodeSignIn = ReturnType<typeof useCodeSignIn>;

/** Signing in with a code sent by SMS, as every screen does it that offers it. */
export function useCodeSignIn<Code extends string>(options: CodeSignInOptions<Code>) {
  const { isCodeShown, messages, request, verify, onSent, onVerified } = options;
  const errorId = useId();
  const [consent, setConsent] = useState(false);
  const [phone, setPhone] = useState("");
  const [sentPhone, setSentPhone] = useState("");
  const [code, setCode] = useState("");
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState<{ line: string; isTypingFault: boolean }>();
  const [cooldown, startCooldown] = useCooldown();
  const isShown = useIsShown();
  const otp = useOtpAutofill({
    enabled: isCodeShown,
    currentCode: code,
    busy: isBusy,
    onCode: typeCode,
    onVerify: (found) => void submitCode(found),
  });

  /** Who has ticked the box accepts that her records are kept on the server too. Without this none would ever travel. */
  const noteConsent = async () => consent && (await acknowledgeNotice(db).catch(() => undefined));

  function fail(code: Code, extra: string | false | undefined) {
    const line = extra ? `${messages[code]} ${extra}` : messages[code];
    setError({ line, isTypingFault: TYPING_FAULTS.has(code) });
  }

  function typeCode(digits: string) {
    setCode(digits);
    setError(undefined);
  }

  async function submitPhone() {
    if (isBusy) return;
    setBusy(true);
    setError(undefined);
    await noteConsent();
    const result = await request(phone);
    if (!isShown.current) return;
    setBusy(false);
    if (!result.ok) {
      const { retryAfter } = result;
      if (retryAfter) startCooldown(retryAfter);
      fail(result.error, !!retryAfter && `(${toPersianDigits(retryAfter)} ثانیه)`);
      return;
    }
    setSentPhone(result.data.phone);
    startCooldown(result.data.resendAfter);
    setCode("");
    onSent();
    otp.restartSmsListening();
  }

  async function submitCode(typed = code) {
    if (isBusy) return;
    setBusy(true);
    setError(undefined);
    const result = await verify(phone, typed.trim());
    // Once more: the request may have made the row in which it stands.
    if (result.ok) await noteConsent();
    if (!isShown.current) return;
    if (result.ok) await onVerified(result.data);
    else {
      const { attemptsRemaining: left } = result;
      fail(result.error, left !== undefined && `${toPersianDigits(left)} تلاش مانده.`);
    }
    if (isShown.current) setBusy(false);
  }

  return {
    phone,
    code,
    consent,
    setConsent,
    sentPhone,
    isBusy,
    error: error?.line,
    isTypingFault: error?.isTypingFault,
    errorId,
    /** Seconds until another code may be asked for. */
    cooldown,
    canSend: phone.length >= 10 && consent,
    canVerify: code.length >= 4,
    /** Present when an SMS has come whose code she has to fill in by hand. */
    fillCode: otp.manualFillAvailable ? otp.fillFromClipboard : undefined,
    submitPhone,
    submitCode,
    clearError: () => setError(undefined),
    typePhone(digits: string) {
      setPhone(digits);
      setError(undefined);
    },
    typeCode,
  };
}

/** Counts by the clock: while she reads the SMS in another application, the page's timers stand still. */
function useCooldown() {
  const [end, setEnd] = useState(0);
  const [left, setLeft] = useState(0);
  const isWaiting = left > 0;
  useEffect(() => {
    if (!isWaiting) return;
    const timer = setInterval(() => setLeft(secondsUntil(end)), 1000);
    return () => clearInterval(timer);
  }, [isWaiting, end]);

  function start(seconds: number) {
    setEnd(currentTime().getTime() + seconds * 1000);
    setLeft(seconds);
  }
  return [left, start] as const;
}

const secondsUntil = (moment: number) => Math.max(0, Math.round((moment - currentTime().getTime()) / 1000));
