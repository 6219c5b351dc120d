import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { Input } from "@/shell/controls/input";
import { rewriteField } from "@/shell/controls/rewrite-field";
import { toLatinDigits, toPersianDigits } from "@/store/rules/digits";
import type { CodeSignIn } from "./use-code-sign-in";

interface SignInProps {
  signIn: CodeSignIn;
}

export const PHONE_HINT = "یک کد پنج‌رقمی برایت پیامک می‌شود.";

export function PhoneField({ signIn }: SignInProps) {
  const { phone, isBusy, canSend } = signIn;
  return (
    <DigitsField
      type="tel"
      label="شماره موبایلت"
      autoComplete="tel"
      placeholder="۰۹۱۲۳۴۵۶۷۸۹"
      signIn={signIn}
      // The number that is being asked for is the one that the code is checked against.
      readOnly={isBusy}
      value={phone}
      onChange={signIn.typePhone}
      onEnter={() => canSend && void signIn.submitPhone()}
    />
  );
}

export function SentToLine({ signIn }: SignInProps) {
  return (
    <>
      کد به <bdi dir="ltr">{toPersianDigits(signIn.sentPhone)}</bdi> فرستاده شد.
    </>
  );
}

/** With the way to a code that the phone has received but may not read by itself. */
export function CodeField({ signIn }: SignInProps) {
  const { code, canVerify, fillCode } = signIn;
  return (
    <>
      <DigitsField
        type="text"
        label="کد تأیید"
        autoComplete="one-time-code"
        placeholder="- - - - -"
        signIn={signIn}
        value={code}
        onChange={signIn.typeCode}
        onEnter={() => canVerify && void signIn.submitCode()}
      />
      {fillCode && (
        <Button variant="text" className="justify-self-center text-sm" onClick={() => void fillCode()}>
          کد را در این گوشی کپی کرده‌ای؟ اینجا بزن
        </Button>
      )}
    </>
  );
}

export function SignInError({ signIn: { error, errorId } }: SignInProps) {
  return error && <ActionError id={errorId}>{error}</ActionError>;
}

interface DigitsFieldProps extends SignInProps {
  type: "tel" | "text";
  label: string;
  autoComplete: string;
  placeholder: string;
  readOnly?: boolean;
  value: string;
  onChange: (digits: string) => void;
  onEnter: () => void;
}

/** Holds Latin digits, shows Persian ones and drops everything else. */
function DigitsField({ label, signIn, value, onChange, onEnter, ...rest }: DigitsFieldProps) {
  return (
    <Input
      {...rest}
      dir="ltr"
      inputMode="numeric"
      aria-label={label}
      aria-invalid={signIn.isTypingFault || undefined}
      aria-describedby={signIn.error && signIn.errorId}
      className="text-center text-lg"
      value={toPersianDigits(value)}
      onChange={({ target }) => {
        rewriteField(target, (text) => toPersianDigits(digitsIn(text)));
        onChange(digitsIn(target.value));
      }}
      onKeyDown={(event) => {
        if (event.key !== "Enter") return;
        event.preventDefault();
        onEnter();
      }}
    />
  );
}

const digitsIn = (text: string) => toLatinDigits(text).replace(/\D/g, "");
