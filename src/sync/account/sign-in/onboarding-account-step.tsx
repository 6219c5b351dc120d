import { useEffect, useEffectEvent, useState } from "react";
import { useOnboardingWay } from "@/shell/classroom/use-onboarding-way";
import { Button } from "@/shell/controls/button";
import { authService } from "@/shell/server/auth-service";
import { SEND_CODE, SyncConsentCheckbox } from "@/shell/server/sync-consent-checkbox";
import { db } from "@/store/core/db";
import { isNoticeAcknowledged, isPhoneBound, readSettingsRow } from "@/store/core/settings-row";
import type { SyncCounts } from "@/store/core/sync-settings";
import type { BackupInfo } from "../../backup/backup-answers";
import { AccountDataView } from "./account-data-view";
import { STEP_AUTH_ERROR_MESSAGES } from "./auth-error-messages";
import { requestSignInCode } from "./relogin-service";
import { RestoreBackupView } from "./restore-backup-view";
import { CodeField, PHONE_HINT, PhoneField, SentToLine, SignInError } from "./sign-in-fields";
import { StepView } from "./step-view";
import { useCodeSignIn } from "./use-code-sign-in";
import { useIsShown } from "./use-is-shown";

/** What the server holds of a teacher who has just signed in, if anything. */
type Found = { counts: SyncCounts } | { backup: BackupInfo } | undefined;

/** The first run's step that binds a phone number, and brings back what the account holds, or goes on without one. */
export function OnboardingAccountStep() {
  const way = useOnboardingWay();
  const [view, setView] = useState<"intro" | "phone" | "code">("intro");
  const [found, setFound] = useState<Found>();
  const goOn = () => way.goOn("/onboarding/teacher");
  const isShown = useIsShown();
  const signIn = useCodeSignIn({
    isCodeShown: view === "code" && !found,
    messages: STEP_AUTH_ERROR_MESSAGES,
    request: requestSignInCode,
    verify: authService.verifyCode,
    onSent() {
      setView("code");
      fetchScripts().catch(() => undefined);
    },
    async onVerified() {
      const data = (await findRecords()) ?? (await findBackup());
      if (data) setFound(data);
      else if (isShown.current) goOn();
    },
  });
  const { isBusy } = signIn;

  // She has signed in before, and the page was closed while her records were on their way.
  const resume = useEffectEvent(async () => {
    const settings = await readSettingsRow(db);
    if (settings?.onboardingCompleted || !isPhoneBound(settings) || !isNoticeAcknowledged(settings)) return;
    const data = await findRecords();
    if (data) setFound(data);
  });
  useEffect(() => {
    resume().catch(() => undefined);
  }, []);

  function show(next: typeof view) {
    signIn.clearError();
    setView(next);
  }

  if (found && "counts" in found) return <AccountDataView counts={found.counts} onSkip={goOn} />;
  if (found) return <RestoreBackupView backup={found.backup} onSkip={goOn} />;

  if (view === "intro") {
    return (
      <StepView
        title="ورود با شماره موبایل"
        text={
          <>
            برای دریافت طرح درس‌ها و رسانه‌های آموزشی لازم است. بعد از دانلود، همه‌چیز آفلاین کار می‌کند.
            <br />
            اگر قبلاً از «دورویک معلم» استفاده کرده‌ای، با همین شماره حسابت برمی‌گردد.
          </>
        }
      >
        <Button
          size="lg"
          className="w-full"
          onClick={() => {
            signIn.typePhone("");
            setView("phone");
          }}
        >
          ورود با شماره موبایل
        </Button>
        <Button variant="ghost" className="w-full" onClick={goOn}>
          فعلاً بدون حساب ادامه می‌دهم
        </Button>
        <p className="text-center text-muted-foreground text-sm">هر وقت خواستی از تنظیمات وصل شو.</p>
      </StepView>
    );
  }

  if (view === "phone") {
    return (
      <StepView title="شماره موبایلت" text={PHONE_HINT}>
        <PhoneField signIn={signIn} />
        <SignInError signIn={signIn} />
        <SyncConsentCheckbox checked={signIn.consent} onChange={signIn.setConsent} />
        <Button
          size="lg"
          className="w-full"
          busy={isBusy}
          disabled={!signIn.canSend}
          onClick={() => void signIn.submitPhone()}
        >
          {SEND_CODE}
        </Button>
        <Button variant="ghost" className="w-full" disabled={isBusy} onClick={() => show("intro")}>
          بازگشت
        </Button>
      </StepView>
    );
  }

  return (
    <StepView title="کد تأیید" text={<SentToLine signIn={signIn} />}>
      <CodeField signIn={signIn} />
      <SignInError signIn={signIn} />
      <Button
        size="lg"
        className="w-full"
        busy={isBusy}
        disabled={!signIn.canVerify}
        onClick={() => void signIn.submitCode()}
      >
        تأیید
      </Button>
      <Button variant="ghost" className="w-full" disabled={isBusy} onClick={() => show("phone")}>
        تغییر شماره
      </Button>
    </StepView>
  );
}

/*
 * Nobody who sets up her first class needs synchronisation or backups: their scripts come while she waits for her code.
 * Without them her account would seem empty.
 */

const fetchScripts = () =>
  Promise.all([
    import("./account-pull"),
    import("../../engine/send/transport"),
    import("../../engine/app-engine"),
    import("../../backup/cloud-backup-service"),
    import("../../backup/backup-answers"),
  ]);

async function findRecords(): Promise<Found> {
  try {
    const [{ probeServerData }, { appTransport }] = await Promise.all([
      import("./account-pull"),
      import("../../engine/send/transport"),
    ]);
    const probe = await probeServerData(await appTransport(db));
    return probe.kind === "has_data" ? { counts: probe.counts } : undefined;
  } catch {
    return undefined;
  }
}

/** A full one that the server has kept beside a later, much emptier one comes first. */
async function findBackup(): Promise<Found> {
  try {
    const { cloudBackupService } = await import("../../backup/cloud-backup-service");
    const status = await cloudBackupService.status();
    if (!status.ok || !status.data.latest) return undefined;
    return { backup: status.data.backups.find(({ pinned }) => pinned) ?? status.data.latest };
  } catch {
    return undefined;
  }
}
