import { Check, CircleAlert, CloudOff, LoaderCircle } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { ProgressBar } from "@/shell/controls/progress-bar";
import { SettingsSection } from "@/shell/controls/settings-section";
import type { SyncStatus } from "@/shell/status/sync-status";
import { toPersianDigits } from "@/store/rules/digits";
import { requestAppSyncRound } from "../engine/app-sync";
import { useRejectedCount } from "../engine/rejected-count";
import {
  canSyncNow,
  describeSyncState,
  initialUploadPercent,
  initialUploadText,
  lastSuccessText,
  rejectedSentence,
  type SyncTone,
} from "../engine/sync-state-texts";
import { needsRelogin } from "../engine/sync-texts";
import { shouldShowSyncSection, useSyncPanelData } from "../engine/use-sync-panel-data";
import { useSyncStatus } from "../engine/use-sync-status";
import { requestAccountChoiceSheet } from "./account-prompts-state";
import { ReloginSheet } from "./sign-in/relogin-sheet";

const SYNC_TONE_ICONS: Readonly<Record<SyncTone, { Icon: typeof Check; className: string }>> = {
  ok: { Icon: Check, className: "text-success" },
  busy: {
    Icon: LoaderCircle,
    className: "animate-spin text-primary-ink motion-reduce:[animation-duration:3s]",
  },
  wait: { Icon: CloudOff, className: "text-muted-foreground" },
  action: { Icon: CircleAlert, className: "text-destructive" },
};

/** What synchronisation is doing, and what still waits. Absent where nothing is synchronised. */
export function SyncStatusSection() {
  const status = useSyncStatus();
  const { data, isLoading } = useSyncPanelData();
  const rejected = useRejectedCount();
  const [isSigningIn, setSigningIn] = useState(false);
  if (isLoading || !shouldShowSyncSection(data)) return null;
  return (
    <>
      <SyncStatusPanel
        status={status}
        rejected={rejected ?? 0}
        isChoicePending={data.choicePending}
        onSyncNow={() => void requestAppSyncRound("foreground")}
        onSignIn={() => setSigningIn(true)}
        onChoose={requestAccountChoiceSheet}
      />
      <ReloginSheet open={isSigningIn} onClose={() => setSigningIn(false)} queued={status.queued} />
    </>
  );
}

interface SyncStatusPanelProps {
  status: SyncStatus;
  /** Changes that the server has refused. */
  rejected: number;
  /** She has to decide between this device's records and the account's. */
  isChoicePending: boolean;
  onSyncNow: () => void;
  onSignIn: () => void;
  onChoose: () => void;
}

export function SyncStatusPanel(props: SyncStatusPanelProps) {
  const { status, rejected, isChoicePending, onSyncNow, onSignIn, onChoose } = props;
  const { tone, text } = describeSyncState(status);
  const { Icon, className } = SYNC_TONE_ICONS[tone];
  const { initialUpload, lastSuccessAt, queued } = status;
  const refusal = rejectedSentence(rejected);
  return (
    <SettingsSection title="همگام‌سازی">
      <p className="flex gap-2 px-1 font-semibold">
        <Icon aria-hidden className={cn("mt-1 size-5 flex-none", className)} />
        {text}
      </p>
      {initialUpload && (
        <div className="grid gap-1.5 px-1">
          <ProgressBar label="فرستادن اطلاعات" value={initialUploadPercent(initialUpload)} />
          <p className="text-muted-foreground text-sm">{initialUploadText(initialUpload)}</p>
        </div>
      )}
      <div className="grid gap-1 px-1 text-muted-foreground text-sm">
        <p>{lastSuccessText(lastSuccessAt)}</p>
        <p>تغییرهای در صف: {toPersianDigits(queued)}</p>
        {refusal && <p className="text-destructive-foreground">{refusal}</p>}
      </div>
      {isChoicePending && (
        <Button className="w-full" onClick={onChoose}>
          تصمیم درباره‌ی اطلاعات این گوشی و حساب
        </Button>
      )}
      {needsRelogin(status) && (
        <Button className="w-full" onClick={onSignIn}>
          ورود دوباره با شماره
        </Button>
      )}
      <Button variant="secondary" className="w-full" disabled={!canSyncNow(status)} onClick={onSyncNow}>
        همگام‌سازی الان
      </Button>
    </SettingsSection>
  );
}
