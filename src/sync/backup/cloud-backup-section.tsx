import { Check, CircleAlert, CloudDownload, CloudUpload, TriangleAlert } from "lucide-react";
import { type ReactNode, useState } from "react";
import { Button, Spinner } from "@/shell/controls/button";
import { ListRow } from "@/shell/controls/list-row";
import { Notice } from "@/shell/controls/notice";
import { SettingsSection } from "@/shell/controls/settings-section";
import { showRefusal } from "@/shell/controls/show-refusal";
import { deletedAccountText } from "../engine/sync-state-texts";
import { useSyncPanelData } from "../engine/use-sync-panel-data";
import { useSyncStatus } from "../engine/use-sync-status";
import type { BackupInfo } from "./backup-answers";
import { BackupDropTable } from "./backup-drop-table";
import { backupCountChips, formatBackupSize, formatBackupTime } from "./backup-texts";
import { RestoreQuestion } from "./restore-question";
import { useCloudBackup } from "./use-cloud-backup";

/** Encrypted backups on the server. Where synchronisation does the same, the section folds itself away. */
export function CloudBackupSection() {
  const cloud = useCloudBackup();
  const { view, hold, isSaving, isBusy, message, lastBackupAt } = cloud;
  const { data: sync, isLoading } = useSyncPanelData();
  const deletion = deletedAccountText(useSyncStatus());
  const [isExpanded, expand] = useState(false);

  if (isLoading || cloud.isLoading) {
    return (
      <OldWaySection>
        <p className="flex items-center gap-2 px-1 text-muted-foreground">
          <Spinner />
          در حال بررسی…
        </p>
      </OldWaySection>
    );
  }
  // Its backups went with it, and the server takes no new ones.
  if (deletion) {
    return (
      <OldWaySection>
        <p className="px-1 text-muted-foreground text-sm">{deletion}</p>
      </OldWaySection>
    );
  }
  if (view.name === "confirmingDrop") {
    return (
      <SettingsSection title="پشتیبان‌گیری">
        <Notice tone="warning" icon={TriangleAlert}>
          <strong className="block">اطلاعات این گوشی خیلی کمتر از آخرین پشتیبان روی سرور است.</strong>
          اگر ادامه بدهی، همین اطلاعات کم به‌عنوان تازه‌ترین پشتیبان ذخیره می‌شود. اگر گوشی‌ات پاک شده یا عوض شده،
          اول «بازیابی» را بزن تا اطلاعات قبلی‌ات برگردد.
        </Notice>
        <BackupDropTable drop={view.drop} />
        <div className="grid grid-cols-2 gap-2">
          <Button variant="secondary" disabled={isSaving} onClick={cloud.cancel}>
            انصراف
          </Button>
          <Button variant="destructive" busy={isSaving} onClick={() => void cloud.backUp(true)}>
            ادامه، همین را ذخیره کن
          </Button>
        </div>
      </SettingsSection>
    );
  }
  if (view.name === "confirming") {
    const { backup } = view;
    return (
      <RestoreQuestion
        time={backup.committedAt}
        counts={backup.entityCounts}
        isBusy={isBusy}
        onCancel={cloud.cancel}
        onConfirm={() => void cloud.restore(backup)}
      />
    );
  }
  if (view.name === "choosing") {
    return <BackupChoice backups={view.backups} onChoose={cloud.choose} onCancel={cloud.cancel} />;
  }
  if (sync.engineEnabled && !isExpanded && !hold) {
    return (
      <OldWaySection>
        <p className="px-1 text-muted-foreground text-sm">
          همگام‌سازی همین کار را خودکار انجام می‌دهد. پشتیبان ابری برای برگرداندن نسخه‌های قبلی هنوز هست.
        </p>
        <Button variant="secondary" className="w-full" aria-expanded={false} onClick={() => expand(true)}>
          نمایش پشتیبان ابری
        </Button>
      </OldWaySection>
    );
  }
  return (
    <OldWaySection>
      {lastBackupAt ? (
        <p className="flex gap-2 px-1 font-semibold">
          <Check aria-hidden className="mt-1 size-5 flex-none text-success" />
          آخرین نسخه: {formatBackupTime(lastBackupAt)}
        </p>
      ) : (
        !hold && <p className="px-1 font-semibold">هنوز پشتیبانی روی سرور ذخیره نشده.</p>
      )}
      {hold && (
        <>
          <Notice tone="warning" icon={TriangleAlert}>
            <strong className="block">پشتیبان‌گیری خودکار متوقف شد.</strong>
            اطلاعات این گوشی خیلی کمتر از آخرین پشتیبان روی سرور است. اگر اطلاعات قبلی‌ات را می‌خواهی، «بازیابی»
            را بزن.
          </Notice>
          <BackupDropTable drop={hold} />
        </>
      )}
      <p className="px-1 text-muted-foreground text-sm">
        اطلاعات کلاست به‌صورت رمزشده روی سرور ذخیره می‌شود تا اگر گوشی‌ات را عوض کردی یا اپ را پاک کردی، برگردد.
        {!sync.engineEnabled && !sync.withdrawn && " هر چند روز یک بار خودکار انجام می‌شود."}
      </p>
      {message && (
        <Notice
          ref={message.isGood ? undefined : showRefusal}
          tone={message.isGood ? "success" : "destructive"}
          role={message.isGood ? "status" : "alert"}
          icon={message.isGood ? Check : CircleAlert}
          className="whitespace-pre-line"
        >
          {message.text}
        </Notice>
      )}
      <div className="grid grid-cols-2 gap-2">
        <Button variant="quiet" busy={isSaving} disabled={isBusy} onClick={() => void cloud.backUp()}>
          <CloudUpload />
          {isSaving ? "در حال ذخیره…" : "پشتیبان‌گیری"}
        </Button>
        <Button variant="secondary" busy={isBusy} disabled={isSaving} onClick={() => void cloud.list()}>
          <CloudDownload />
          بازیابی
        </Button>
      </div>
    </OldWaySection>
  );
}

function OldWaySection({ children }: { children: ReactNode }) {
  return (
    <SettingsSection title="پشتیبان‌گیری ابری" badge={<span className="badge">روش قدیمی</span>}>
      {children}
    </SettingsSection>
  );
}

interface BackupChoiceProps {
  backups: readonly BackupInfo[];
  onChoose: (backup: BackupInfo) => void;
  onCancel: () => void;
}

function BackupChoice({ backups, onChoose, onCancel }: BackupChoiceProps) {
  return (
    <SettingsSection title="انتخاب نسخه" bare>
      <p className="px-1 text-muted-foreground text-sm">
        ⚠️ فقط اطلاعات کلاس برمی‌گردد. محتوای دانلودشده و رسانه‌ها باید دوباره دانلود شوند.
      </p>
      <ul className="card rows">
        {backups.map((backup, place) => (
          <ListRow
            key={backup.backupId}
            title={backup.committedAt ? formatBackupTime(backup.committedAt) : "—"}
            detail={[
              formatBackupSize(backup.sizeBytes),
              ...backupCountChips(backup.entityCounts).slice(0, 3),
            ].join(" • ")}
            end={
              <span className="grid justify-items-end gap-1">
                {place === 0 && <span className="badge badge-success">تازه‌ترین</span>}
                {backup.pinned && <span className="badge badge-info">نسخه‌ی کامل‌تر قبلی</span>}
              </span>
            }
            onClick={() => onChoose(backup)}
          />
        ))}
      </ul>
      <Button variant="secondary" className="w-full" onClick={onCancel}>
        انصراف
      </Button>
    </SettingsSection>
  );
}
