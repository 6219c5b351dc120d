import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { SettingsSection } from "@/shell/controls/settings-section";
import {
  privacyStatusText,
  READ_ONLY_EXPORT_BUTTON,
  READ_ONLY_REJOIN_BUTTON,
  WITHDRAW_BUTTON,
} from "../backup/account-data-texts";
import { useSyncStatus } from "../engine/use-sync-status";
import { ExportSheet } from "./export-sheet";
import { RejoinSheet, WithdrawSheet } from "./server-storage-sheets";
import { useSyncAccountState } from "./use-sync-account-state";

/** Whether her records are kept on the server. Absent without an account, also one deleted elsewhere, for then they aren't. */
export function SyncPrivacySection() {
  const { data: account, isLoading } = useSyncAccountState();
  const { reason } = useSyncStatus();
  const [sheet, setSheet] = useState<"withdraw" | "rejoin" | "export">();
  const close = () => setSheet(undefined);
  const { withdrawn, phoneBound } = account;
  if (isLoading || !(withdrawn || phoneBound) || reason === "account_deleted") return null;
  return (
    <SettingsSection title="حریم خصوصی: نگهداری روی سرور">
      <p className="text-muted-foreground text-sm">{privacyStatusText(account)}</p>
      {withdrawn ? (
        <>
          <Button onClick={() => setSheet("rejoin")}>{READ_ONLY_REJOIN_BUTTON}</Button>
          <Button variant="secondary" onClick={() => setSheet("export")}>
            {READ_ONLY_EXPORT_BUTTON}
          </Button>
        </>
      ) : (
        <Button variant="secondary" onClick={() => setSheet("withdraw")}>
          {WITHDRAW_BUTTON}
        </Button>
      )}
      <WithdrawSheet open={sheet === "withdraw"} onClose={close} />
      <RejoinSheet open={sheet === "rejoin"} onClose={close} />
      <ExportSheet open={sheet === "export"} onClose={close} />
    </SettingsSection>
  );
}
