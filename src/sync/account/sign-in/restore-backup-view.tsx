import { leaveToNewPage } from "@/shell/classroom/use-onboarding-way";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { useWrite } from "@/shell/use-write";
import { gregorianToShamsiDisplay, readMoment, toDateString } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import type { BackupInfo } from "../../backup/backup-answers";
import { StepView } from "./step-view";

const BACKUP_COUNT_LABELS: Readonly<Record<string, string>> = {
  students: "دانش‌آموز",
  attendance: "حضور و غیاب",
  lessonRecords: "ثبت تدریس",
  exams: "آزمون",
  homework: "تکلیف",
  studentNotes: "یادداشت",
};
const SHOWN_COUNTS = 4;
const FAILURE = "بازیابی ناموفق بود. می‌توانی بعداً از تنظیمات تلاش کنی.";

/** Offers an account's backup to a phone on which nothing is recorded yet. */
export function RestoreBackupView({ backup, onSkip }: { backup: BackupInfo; onSkip: () => void }) {
  const { isBusy, error, run } = useWrite();
  const counts = Object.entries(backup.entityCounts ?? {})
    .filter(([kind, count]) => count > 0 && BACKUP_COUNT_LABELS[kind])
    .sort(([, a], [, b]) => b - a)
    .slice(0, SHOWN_COUNTS);

  async function restore() {
    const isRestored = await run(
      async () => {
        const { cloudBackupService } = await import("../../backup/cloud-backup-service");
        const result = await cloudBackupService.restore(backup.backupId);
        if (!result.ok) throw new Error(result.error);
      },
      () => FAILURE,
    );
    if (isRestored) leaveToNewPage("/");
  }

  return (
    <StepView title="اطلاعاتت پیدا شد" text={`یک نسخه‌ی پشتیبان ${dayText(backup)}روی سرور داری.`}>
      {counts.length > 0 && (
        <ul className="flex flex-wrap gap-2">
          {counts.map(([kind, count]) => (
            <li key={kind} className="badge badge-info">
              {toPersianDigits(count)} {BACKUP_COUNT_LABELS[kind]}
            </li>
          ))}
        </ul>
      )}
      {error && <ActionError>{error}</ActionError>}
      <Button size="lg" className="w-full" busy={isBusy} onClick={() => void restore()}>
        بازگرداندن اطلاعات
      </Button>
      <Button variant="ghost" className="w-full" disabled={isBusy} onClick={onSkip}>
        نه، از نو شروع می‌کنم
      </Button>
      <p className="text-center text-muted-foreground text-sm">
        اگر از نو شروع کنی، این نسخه پاک نمی‌شود و هر وقت خواستی از تنظیمات برمی‌گردد.
      </p>
    </StepView>
  );
}

function dayText({ committedAt }: BackupInfo): string {
  const moment = readMoment(committedAt);
  return moment ? `از ${gregorianToShamsiDisplay(toDateString(moment))} ` : "";
}
