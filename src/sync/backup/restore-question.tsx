import { TriangleAlert } from "lucide-react";
import { Button } from "@/shell/controls/button";
import { Notice } from "@/shell/controls/notice";
import { SettingsSection } from "@/shell/controls/settings-section";
import { backupCountChips, formatBackupTime } from "./backup-texts";

interface RestoreQuestionProps {
  /** When the backup was made. */
  time: string | undefined;
  counts: Readonly<Record<string, number>> | undefined;
  isBusy: boolean;
  onCancel: () => void;
  onConfirm: () => void;
}

/** Takes the place of a section before its backup replaces everything. */
export function RestoreQuestion({ time, counts, isBusy, onCancel, onConfirm }: RestoreQuestionProps) {
  const chips = backupCountChips(counts);
  return (
    <SettingsSection title="بازیابی پشتیبان">
      <Notice tone="warning" icon={TriangleAlert}>
        <strong className="block">این کار قابل بازگشت نیست.</strong>
        همه‌ی اطلاعات فعلی روی این گوشی پاک می‌شود و به‌جایش نسخه‌ی {time && formatBackupTime(time)} می‌نشیند.
      </Notice>
      {chips.length > 0 && (
        <div className="grid gap-1.5 px-1">
          <p className="text-muted-foreground text-sm">آنچه بازگردانده می‌شود:</p>
          <ul className="flex flex-wrap gap-1.5">
            {chips.map((chip) => (
              <li key={chip} className="badge">
                {chip}
              </li>
            ))}
          </ul>
        </div>
      )}
      <div className="grid grid-cols-2 gap-2">
        <Button variant="secondary" disabled={isBusy} onClick={onCancel}>
          انصراف
        </Button>
        <Button variant="destructive" busy={isBusy} onClick={onConfirm}>
          بازیابی کن
        </Button>
      </div>
    </SettingsSection>
  );
}
