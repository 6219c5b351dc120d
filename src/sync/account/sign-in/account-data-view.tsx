import { useEffect, useEffectEvent, useState } from "react";
import { leaveToNewPage } from "@/shell/classroom/use-onboarding-way";
import { Button, Spinner } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { ProgressBar } from "@/shell/controls/progress-bar";
import { db } from "@/store/core/db";
import type { SyncCounts } from "@/store/core/sync-settings";
import { toPersianDigits } from "@/store/rules/digits";
import { sideCountsText } from "../../backup/account-data-texts";
import {
  accountRestoreErrorCode,
  accountRestoreErrorText,
  type FailedRestore,
} from "../../engine/account-restore-texts";
import { pullProgressPercent } from "../../engine/sync-state-texts";
import { useSyncStatus } from "../../engine/use-sync-status";
import { StepView } from "./step-view";

const ACCOUNT_DATA_FOUND = "اطلاعاتت روی سرور دورویک هست";
const ACCOUNT_DATA_LOADING = "در حال آوردن اطلاعات… اینترنت را قطع نکن.";
const ACCOUNT_DATA_RETRY = "تلاش دوباره";
const ACCOUNT_DATA_SKIP = "فعلاً بدون اطلاعات حساب ادامه می‌دهم";

const accountDataFoundText = (counts: SyncCounts) =>
  `حسابت ${sideCountsText(counts)} دارد. همان‌ها روی این گوشی آورده می‌شود؛ لازم نیست کلاس تازه بسازی.`;

/** Brings the account's records to a new phone, and opens the application with them. */
export function AccountDataView({ counts, onSkip }: { counts: SyncCounts; onSkip: () => void }) {
  const [failure, setFailure] = useState<FailedRestore>();
  const percent = pullProgressPercent(useSyncStatus().pull);

  async function pull() {
    setFailure(undefined);
    const failed = await pullRecords();
    if (failed) setFailure(failed);
    else leaveToNewPage("/");
  }
  const start = useEffectEvent(pull);
  useEffect(() => void start(), []);

  return (
    <StepView title={ACCOUNT_DATA_FOUND} text={accountDataFoundText(counts)}>
      <ProgressBar label={ACCOUNT_DATA_FOUND} value={percent} />
      {failure ? (
        <>
          <ActionError>{accountRestoreErrorText(failure)}</ActionError>
          <p className="text-muted-foreground text-xs">
            کد خطا: <bdi dir="ltr">{accountRestoreErrorCode(failure)}</bdi>
          </p>
          <Button size="lg" className="w-full" onClick={() => void pull()}>
            {ACCOUNT_DATA_RETRY}
          </Button>
          <Button variant="ghost" className="w-full" onClick={onSkip}>
            {ACCOUNT_DATA_SKIP}
          </Button>
        </>
      ) : (
        <p role="status" className="flex items-center gap-2 text-muted-foreground text-sm">
          <Spinner className="flex-none" />
          {ACCOUNT_DATA_LOADING} {toPersianDigits(percent)}٪
        </p>
      )}
    </StepView>
  );
}

async function pullRecords(): Promise<FailedRestore | undefined> {
  try {
    const [{ pullAccountData }, { appTransport }, { appAfterPull }] = await Promise.all([
      import("./account-pull"),
      import("../../engine/send/transport"),
      import("../../engine/app-engine"),
    ]);
    const transport = await appTransport(db);
    const result = await pullAccountData({ db, ...(transport && { transport }), afterPull: appAfterPull });
    return result.ok ? undefined : result;
  } catch {
    // The database refuses, or a script could not be had.
    return { reason: "exception" };
  }
}
