import { type ReactNode, useEffect, useId, useRef, useState } from "react";
import { useLocation } from "wouter";
import { linkTo } from "@/shell/addresses";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { Input } from "@/shell/controls/input";
import { type AuthFailure, authService } from "@/shell/server/auth-service";
import { SEND_CODE, SyncConsentCheckbox } from "@/shell/server/sync-consent-checkbox";
import { useOtpAutofill } from "@/shell/server/use-otp-autofill";
import { db } from "@/store/core/db";
import { toLatinDigits, toPersianDigits } from "@/store/rules/digits";
import { acknowledgeNotice } from "../../engine/settings-row";
import { STEP_AUTH_ERROR_MESSAGES } from "./auth-error-messages";

type View = "intro" | "phone" | "code";

/** Who has ticked the box accepts that her records are kept on the server too. Without this none would ever travel. */
const noteConsent = () => acknowledgeNotice(db).catch(() => undefined);

/** The first run's step that binds a phone number or goes on without an account. */
export function OnboardingAccountStep() {
  const [, navigate] = useLocation();
  const id = useId();
  const [view, setView] = useState<View>("intro");
  const [consent, setConsent] = useState(false);
  const [phone, setPhone] = useState("");
  const [sentPhone, setSentPhone] = useState("");
  const [code, setCode] = useState("");
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState<string>();
  const goOn = () => navigate(linkTo("/onboarding/teacher"));
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  const otp = useOtpAutofill({
    enabled: view === "code",
    currentCode: code,
    busy: isBusy,
    onCode: setCode,
    onVerify: (found) => void verify(found),
  });

  function show(next: View) {
    setError(undefined);
    setView(next);
  }

  async function requestCode() {
    setBusy(true);
    setError(undefined);
    await noteConsent();
    const result = await authService.requestCode(phone);
    setBusy(false);
    if (!result.ok) {
      setError(lineOf(result, result.retryAfter && `(${toPersianDigits(result.retryAfter)} ثانیه)`));
      return;
    }
    setSentPhone(result.data.phone);
    setCode("");
    setView("code");
  }

  async function verify(typed: string) {
    setBusy(true);
    setError(undefined);
    const result = await authService.verifyCode(phone, typed.trim());
    // Once more: the request may have made the row in which it stands.
    if (result.ok) await noteConsent();
    // Whoever has gone on without waiting must not be pulled back here.
    if (!isShown.current) return;
    setBusy(false);
    if (result.ok) goOn();
    else {
      const { attemptsRemaining: left } = result;
      setError(lineOf(result, left !== undefined && `${toPersianDigits(left)} تلاش مانده.`));
    }
  }

  const errorLine = error && <ActionError id={`${id}-error`}>{error}</ActionError>;

  if (view === "intro") {
    return (
      <Step
        title="ورود با شماره موبایل"
        text="برای دریافت طرح درس‌ها و رسانه‌های آموزشی لازم است. بعد از دانلود، همه‌چیز آفلاین کار می‌کند."
      >
        <Button size="lg" className="w-full" onClick={() => show("phone")}>
          ورود با شماره موبایل
        </Button>
        <Button variant="ghost" className="w-full" onClick={goOn}>
          فعلاً بدون حساب ادامه می‌دهم
        </Button>
        <p className="text-center text-muted-foreground text-sm">هر وقت خواستی از تنظیمات وصل شو.</p>
      </Step>
    );
  }

  if (view === "phone") {
    const canSend = phone.length >= 10 && consent;
    return (
      <Step title="شماره موبایلت" text="یک کد پنج‌رقمی برایت پیامک می‌شود.">
        <DigitsField
          type="tel"
          label="شماره موبایلت"
          autoComplete="tel"
          placeholder="۰۹۱۲۳۴۵۶۷۸۹"
          errorId={error && `${id}-error`}
          // The number that is being asked for is the one that the code is checked against.
          readOnly={isBusy}
          value={phone}
          onChange={(digits) => {
            setPhone(digits);
            setError(undefined);
          }}
          onEnter={() => canSend && !isBusy && void requestCode()}
        />
        {errorLine}
        <SyncConsentCheckbox checked={consent} onChange={setConsent} />
        <Button size="lg" className="w-full" busy={isBusy} disabled={!canSend} onClick={requestCode}>
          {SEND_CODE}
        </Button>
        <Button variant="ghost" className="w-full" disabled={isBusy} onClick={() => show("intro")}>
          بازگشت
        </Button>
      </Step>
    );
  }

  return (
    <Step
      title="کد تأیید"
      text={
        <>
          کد به <bdi dir="ltr">{toPersianDigits(sentPhone)}</bdi> فرستاده شد.
        </>
      }
    >
      <DigitsField
        type="text"
        label="کد تأیید"
        autoComplete="one-time-code"
        placeholder="- - - - -"
        errorId={error && `${id}-error`}
        value={code}
        onChange={(digits) => {
          setCode(digits);
          setError(undefined);
        }}
        onEnter={() => code.length >= 4 && !isBusy && void verify(code)}
      />
      {otp.manualFillAvailable && (
        <Button variant="quiet" onClick={() => void otp.fillFromClipboard()}>
          کد را در این گوشی کپی کرده‌ای؟ اینجا بزن
        </Button>
      )}
      {errorLine}
      <Button
        size="lg"
        className="w-full"
        busy={isBusy}
        disabled={code.length < 4}
        onClick={() => verify(code)}
      >
        تأیید
      </Button>
      <Button variant="ghost" className="w-full" disabled={isBusy} onClick={() => show("phone")}>
        تغییر شماره
      </Button>
    </Step>
  );
}

function lineOf({ error }: AuthFailure, extra: string | number | false | undefined): string {
  const line = STEP_AUTH_ERROR_MESSAGES[error];
  return extra ? `${line} ${extra}` : line;
}

function Step({ title, text, children }: { title: string; text: ReactNode; children: ReactNode }) {
  return (
    <div className="grid gap-4">
      <div className="grid gap-1">
        <h2 className="font-bold text-lg">{title}</h2>
        <p className="text-muted-foreground">{text}</p>
      </div>
      {children}
    </div>
  );
}

interface DigitsFieldProps {
  type: "tel" | "text";
  label: string;
  autoComplete: string;
  placeholder: string;
  /** Present while an error is shown. */
  errorId: string | undefined;
  readOnly?: boolean;
  value: string;
  onChange: (digits: string) => void;
  onEnter: () => void;
}

/** Holds Latin digits, shows Persian ones and drops everything else. */
function DigitsField({ label, errorId, value, onChange, onEnter, ...rest }: DigitsFieldProps) {
  return (
    <Input
      {...rest}
      dir="ltr"
      inputMode="numeric"
      aria-label={label}
      aria-invalid={errorId ? true : undefined}
      aria-describedby={errorId || undefined}
      className="text-center text-lg"
      value={toPersianDigits(value)}
      onChange={(event) => onChange(toLatinDigits(event.target.value).replace(/\D/g, ""))}
      onKeyDown={(event) => {
        if (event.key !== "Enter") return;
        event.preventDefault();
        onEnter();
      }}
    />
  );
}
