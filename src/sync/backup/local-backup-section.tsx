import { Download, Upload } from "lucide-react";
import { useRef, useState } from "react";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { SettingsSection } from "@/shell/controls/settings-section";
import { useWrite } from "@/shell/use-write";
import { countEntities } from "./backup-payload";
import { formatBackupTime } from "./backup-texts";
import { NO_BACKUP_TEXT, readBackupFile } from "./restore-backup";
import { RestoreQuestion } from "./restore-question";

interface LocalBackupSectionProps {
  lastBackupAt: string | undefined;
  isBackingUp: boolean;
  onBackup: () => void;
  isRestoring: boolean;
  /** Loads the page afresh once all is back. */
  onRestore: (file: File) => Promise<void>;
}

interface ChosenFile {
  file: File;
  time: string;
  counts: Readonly<Record<string, number>>;
}

/** A backup that the teacher keeps herself, and the way back from it. */
export function LocalBackupSection(props: LocalBackupSectionProps) {
  const { lastBackupAt, isBackingUp, onBackup, isRestoring, onRestore } = props;
  const [chosen, setChosen] = useState<ChosenFile>();
  const { isBusy: isReading, error, run, clearError } = useWrite();
  const picker = useRef<HTMLInputElement>(null);

  function backUp() {
    clearError();
    onBackup();
  }

  async function read(file: File) {
    await run(async () => {
      const payload = await readBackupFile(file);
      setChosen({ file, time: payload.exportedAt, counts: countEntities(payload) });
    }, NO_BACKUP_TEXT);
  }

  if (chosen) {
    return (
      <RestoreQuestion
        {...chosen}
        isBusy={isRestoring}
        onCancel={() => setChosen(undefined)}
        onConfirm={() => void onRestore(chosen.file)}
      />
    );
  }
  return (
    <SettingsSection title="پشتیبان‌گیری روی گوشی">
      <div className="grid gap-1 px-1 text-muted-foreground text-sm">
        {lastBackupAt && <p>آخرین پشتیبان: {formatBackupTime(lastBackupAt)}</p>}
        <p>یک فایل می‌سازد که خودت نگهش می‌داری. برای وقتی که می‌خواهی نسخه‌ای جدا از سرور داشته باشی.</p>
      </div>
      <Button variant="quiet" className="w-full" busy={isBackingUp} disabled={isReading} onClick={backUp}>
        <Download />
        {isBackingUp ? "در حال ایجاد پشتیبان..." : "دانلود فایل پشتیبان"}
      </Button>
      {/* It names no types: older phones don't know that of a backup, and would let nobody choose one. */}
      <input
        ref={picker}
        type="file"
        hidden
        onChange={async ({ currentTarget }) => {
          const [file] = currentTarget.files ?? [];
          if (file) await read(file);
          // The same file can be chosen again.
          currentTarget.value = "";
        }}
      />
      <Button
        variant="secondary"
        className="w-full"
        busy={isReading}
        disabled={isBackingUp}
        onClick={() => picker.current?.click()}
      >
        <Upload />
        بازیابی پشتیبان
      </Button>
      {error && <ActionError>{error}</ActionError>}
    </SettingsSection>
  );
}
