import { Check, CircleAlert, CloudOff, LoaderCircle } from "lucide-react";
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
import { shouldShowSyncSection, useSyncPanelData } from "../engine/use-sync-panel-data";
import { useSyncStatus } from "../engine/use-sync-status";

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
  if (isLoading || !shouldShowSyncSection(data)) return null;
  return (
    <SyncStatusPanel
      status={status}
      rejected={rejected ?? 0}
      onSyncNow={() => void requestAppSyncRound("foreground")}
    />
  );
}

interface SyncStatusPanelProps {
  status: SyncStatus;
  /** Changes that the server has refused. */
  rejected: number;
  onSyncNow: () => void;
}

export function SyncStatusPanel({ status, rejected, onSyncNow }: SyncStatusPanelProps) {
  const { tone, text } = describeSyncState(status);
  const { Icon, className } = SYNC_TONE_ICONS[tone];
  const { initialUpload, lastSuccessAt, queued } = status;
  const refusal = rejectedSentence(rejected);
  return (
    <SettingsSection title="همگام‌سازی">
      <p role="status" className="flex gap-2 px-1 font-semibold">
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
      <Button variant="secondary" className="w-full" disabled={!canSyncNow(status)} onClick={onSyncNow}>
        همگام‌سازی الان
      </Button>
    </SettingsSection>
  );
}
