import { CircleAlert, CircleCheck, PartyPopper } from "lucide-react";
import { useState } from "react";
import { Button, Spinner } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { ActionError } from "@/shell/controls/field";
import { SettingsSection } from "@/shell/controls/settings-section";
import { useFocusBack } from "@/shell/controls/use-focus-back";
import { useFocusFirst } from "@/shell/controls/use-focus-first";
import { type AuthResult, authService } from "@/shell/server/auth-service";
import type { BoundPhone } from "@/shell/server/device-answers";
import { SEND_CODE, SyncConsentCheckbox } from "@/shell/server/sync-consent-checkbox";
import { useLaterView } from "@/shell/use-later-view";
import { useWrite } from "@/shell/use-write";
import { TeacherError } from "@/store/core/teacher-error";
import { toPersianDigits } from "@/store/rules/digits";
import { deletedAccountText } from "../../engine/sync-state-texts";
import { needsRelogin } from "../../engine/sync-texts";
import { useSyncStatus } from "../../engine/use-sync-status";
import { useSyncAccountState } from "../use-sync-account-state";
import { type AccountDevices, DeviceList } from "./account-devices";
import { AUTH_ERROR_MESSAGES } from "./auth-error-messages";
import { CodeField, PHONE_HINT, PhoneField, SentToLine, SignInError } from "./sign-in-fields";
import { type CodeSignIn, useCodeSignIn } from "./use-code-sign-in";

const TITLE = "حساب کاربری";

const loadReloginSheet = () => import("./relogin-sheet").then((module) => module.ReloginSheet);

const BIND_RESULT_TEXT: Readonly<Record<BoundPhone["action"], string>> = {
  bound: "شماره‌ات وصل شد.",
  already_bound: "این شماره از قبل وصل بود.",
  recovered: "حسابت برگشت.",
};

type View = "idle" | "phone" | "code" | "done";

/** Binds a phone number to the account, and shows the devices that are signed in to it. */
export function AccountSection() {
  const { data: account, isLoading } = useSyncAccountState();
  const [view, setView] = useState<View>("idle");
  const [bound, setBound] = useState<BoundPhone>();
  const [devices, setDevices] = useState<AccountDevices>();
  const { isBusy, error, run, clearError } = useWrite();
  const signIn = useCodeSignIn({
    isCodeShown: view === "code",
    messages: AUTH_ERROR_MESSAGES,
    request: authService.requestCode,
    verify: authService.verifyCode,
    onSent: () => setView("code"),
    onVerified(result) {
      setBound(result);
      setView("done");
    },
  });

  const firstButton = useFocusBack(view !== "idle" || devices !== undefined);

  /** Gives false where the server refuses, and shows why. */
  const ask = <Data,>(call: () => Promise<AuthResult<Data>>, onAnswer: (data: Data) => void) =>
    run(async () => {
      const result = await call();
      if (!result.ok) throw new TeacherError(AUTH_ERROR_MESSAGES[result.error]);
      onAnswer(result.data);
    }, AUTH_ERROR_MESSAGES.unknown);

  async function revoke(id: string) {
    const isRevoked = await ask(
      () => authService.revokeDevice(id),
      () => setDevices((old) => old && { ...old, devices: old.devices.filter((device) => device.id !== id) }),
    );
    if (!isRevoked) return;
    const list = await authService.listDevices();
    if (list.ok) setDevices((old) => old && { ...old, devices: list.data.devices });
  }

  function show(next: View) {
    signIn.clearError();
    setView(next);
  }

  if (isLoading) {
    return (
      <SettingsSection title={TITLE}>
        <p className="flex items-center gap-2 text-muted-foreground">
          <Spinner /> در حال بررسی…
        </p>
      </SettingsSection>
    );
  }

  if (view === "done" && bound) return <Bound bound={bound} onClose={() => show("idle")} />;

  if (devices) {
    return (
      <DeviceList
        {...devices}
        isBusy={isBusy}
        error={error}
        onRevoke={(id) => void revoke(id)}
        onClose={() => {
          clearError();
          setDevices(undefined);
        }}
      />
    );
  }

  // The same card may stand in a sheet over this one, and have bound the number there.
  if (account.phone && !signIn.isBusy) {
    return (
      <SettingsSection title={TITLE}>
        <BoundPhoneLine phone={account.phone} />
        {error && <ActionError>{error}</ActionError>}
        <Button
          ref={firstButton}
          variant="quiet"
          busy={isBusy}
          onClick={() => void ask(authService.listDevices, setDevices)}
        >
          دستگاه‌های من
        </Button>
        <SignInAgain isBusy={isBusy} />
      </SettingsSection>
    );
  }

  if (view === "phone") return <AskForPhone signIn={signIn} onCancel={() => show("idle")} />;
  if (view === "code") return <AskForCode signIn={signIn} onChangePhone={() => show("phone")} />;
  return (
    <SettingsSection title={TITLE}>
      <p className="font-semibold">شماره موبایلت را وصل کن</p>
      <p className="text-muted-foreground text-sm">
        با شماره‌ی وصل‌شده، اگر گوشی‌ات عوض شود یا برنامه را پاک کنی، حسابت برمی‌گردد. اختیاری است — اپ بدون آن هم
        کامل کار می‌کند.
      </p>
      <Button
        ref={firstButton}
        onClick={() => {
          signIn.typePhone("");
          setView("phone");
        }}
      >
        اتصال شماره
      </Button>
    </SettingsSection>
  );
}

function BoundPhoneLine({ phone }: { phone: string }) {
  const deletion = deletedAccountText(useSyncStatus());
  const Icon = deletion ? CircleAlert : CircleCheck;
  return (
    <>
      <p className="flex items-center gap-2 font-semibold">
        <Icon aria-hidden className={cn("flex-none", deletion ? "text-destructive" : "text-success")} />
        <bdi dir="ltr">{toPersianDigits(phone)}</bdi>
      </p>
      <p className="text-muted-foreground text-sm">
        {deletion ?? "اگر گوشی‌ات عوض شد، با همین شماره حسابت برمی‌گردد."}
      </p>
    </>
  );
}

function SignInAgain({ isBusy }: { isBusy: boolean }) {
  const isSignedOut = needsRelogin(useSyncStatus());
  const [isOpen, setOpen] = useState(false);
  const ReloginSheet = useLaterView(loadReloginSheet, isOpen);
  return (
    <>
      {isSignedOut && (
        <>
          <Button disabled={isBusy} onClick={() => setOpen(true)}>
            ورود دوباره
          </Button>
          <p className="text-destructive-foreground text-sm">
            این گوشی از حساب خارج شده. یک کد پیامکی بگیر و دوباره وصل شو.
          </p>
        </>
      )}
      {ReloginSheet && <ReloginSheet open={isOpen} onClose={() => setOpen(false)} queued={null} />}
    </>
  );
}

function AskForPhone({ signIn, onCancel }: { signIn: CodeSignIn; onCancel: () => void }) {
  const { isBusy, canSend } = signIn;
  const section = useFocusFirst();
  return (
    <SettingsSection ref={section} title="اتصال شماره موبایل">
      <p className="text-muted-foreground text-sm">{PHONE_HINT}</p>
      <PhoneField signIn={signIn} />
      <SignInError signIn={signIn} />
      <SyncConsentCheckbox checked={signIn.consent} onChange={signIn.setConsent} />
      <div className="grid grid-cols-2 gap-2.5">
        <Button variant="secondary" disabled={isBusy} onClick={onCancel}>
          انصراف
        </Button>
        <Button busy={isBusy} disabled={!canSend} onClick={() => void signIn.submitPhone()}>
          {SEND_CODE}
        </Button>
      </div>
    </SettingsSection>
  );
}

function AskForCode({ signIn, onChangePhone }: { signIn: CodeSignIn; onChangePhone: () => void }) {
  const { isBusy, canVerify, cooldown } = signIn;
  const section = useFocusFirst();
  return (
    <SettingsSection ref={section} title="کد تأیید">
      <p className="text-muted-foreground text-sm">
        <SentToLine signIn={signIn} />
      </p>
      <CodeField signIn={signIn} />
      <SignInError signIn={signIn} />
      <div className="grid grid-cols-2 gap-2.5">
        <Button variant="secondary" disabled={isBusy} onClick={onChangePhone}>
          تغییر شماره
        </Button>
        <Button busy={isBusy} disabled={!canVerify} onClick={() => void signIn.submitCode()}>
          تأیید
        </Button>
      </div>
      <Button
        variant="ghost"
        size="sm"
        disabled={isBusy || cooldown > 0}
        onClick={() => void signIn.submitPhone()}
      >
        {cooldown > 0 ? `ارسال دوباره تا ${toPersianDigits(cooldown)} ثانیه‌ی دیگر` : "کد را دوباره بفرست"}
      </Button>
    </SettingsSection>
  );
}

function Bound({ bound: { action, evictedDevices }, onClose }: { bound: BoundPhone; onClose: () => void }) {
  const isRecovered = action === "recovered";
  const section = useFocusFirst();
  const Icon = isRecovered ? PartyPopper : CircleCheck;
  return (
    <SettingsSection ref={section} title={TITLE}>
      <p role="status" className="flex items-center gap-2 font-semibold">
        <Icon aria-hidden className="flex-none text-success" />
        {BIND_RESULT_TEXT[action]}
      </p>
      {isRecovered && (
        <p className="text-muted-foreground text-sm">
          اطلاعات کلاس جداگانه از بخش پشتیبان‌گیری ابری برمی‌گردد.
        </p>
      )}
      {evictedDevices > 0 && (
        <p className="text-muted-foreground text-sm">
          {toPersianDigits(evictedDevices)} دستگاه قدیمی خودکار خارج شد.
        </p>
      )}
      <Button variant="secondary" onClick={onClose}>
        باشه
      </Button>
    </SettingsSection>
  );
}
