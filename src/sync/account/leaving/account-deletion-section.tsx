import { Trash2, TriangleAlert } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { Notice } from "@/shell/controls/notice";
import { SettingsSection } from "@/shell/controls/settings-section";
import { TextField } from "@/shell/controls/text-field";
import { startAfresh } from "@/shell/device/start-afresh";
import type { DeletionPreview } from "@/shell/server/device-answers";
import { useWrite } from "@/shell/use-write";
import { TeacherError } from "@/store/core/teacher-error";
import { toPersianDigits } from "@/store/rules/digits";
import { accountActionErrorText } from "../../backup/account-data-texts";
import {
  accountDeletionService,
  DELETE_CONFIRM_WORD,
  type DeletionFailure,
} from "./account-deletion-service";
import { WIPE_ERROR_TEXT, type WipeError } from "./wipe";

const UNKNOWN = "خطای نامشخص.";

const DELETION_ERROR_TEXT: Readonly<Record<DeletionFailure["error"], string>> = {
  ...WIPE_ERROR_TEXT,
  not_registered: "حسابی روی سرور نداری — فقط داده‌ی این گوشی پاک می‌شود.",
  unauthorized: accountActionErrorText("unauthorized") ?? UNKNOWN,
  offline: "برای حذف حساب باید به اینترنت وصل باشی.",
  confirmation_required: "واژه‌ی تأیید درست وارد نشده.",
  already_deleted: "این حساب قبلاً حذف شده است.",
  deletion_failed: "حذف کامل نشد. کمی بعد دوباره تلاش کن.",
  unknown: UNKNOWN,
};

interface AccountDeletionSectionProps {
  onDeleted?: () => void;
}

/** Shows what is lost, and deletes it only once the teacher has written the word. */
export function AccountDeletionSection({ onDeleted = startAfresh }: AccountDeletionSectionProps) {
  /** Null: there is no account. */
  const [preview, setPreview] = useState<DeletionPreview | null>();
  const [word, setWord] = useState("");
  const [wipeError, setWipeError] = useState<WipeError>();
  const { isBusy, error, run, clearError } = useWrite();

  async function ask() {
    await run(async () => {
      const result = await accountDeletionService.preview();
      if (!result.ok && result.error !== "not_registered") {
        throw new TeacherError(DELETION_ERROR_TEXT[result.error]);
      }
      setWord("");
      setPreview(result.ok ? result.data : null);
    }, UNKNOWN);
  }

  async function remove() {
    await run(async () => {
      const result = await accountDeletionService.deleteEverything(word.trim());
      if (result.ok) return onDeleted();
      const { error, message } = result;
      if (error === "wipe_blocked" || error === "wipe_failed") return setWipeError(error);
      const isOwnSentence = error === "unauthorized" || !message;
      throw new TeacherError(isOwnSentence ? DELETION_ERROR_TEXT[error] : message);
    }, UNKNOWN);
  }

  // The next try waits until the browser gives the database free, so what stands in its way stays in sight.
  const problem = error ?? (wipeError && WIPE_ERROR_TEXT[wipeError]);

  if (preview === undefined) {
    return (
      <SettingsSection title="حذف حساب" isGrave>
        <p className="px-1 text-muted-foreground text-sm">
          حساب، اطلاعات کلاس (روی گوشی و نسخه‌ی همگام روی سرور) و نسخه‌های پشتیبان ابری‌ات را برای همیشه پاک
          می‌کند.
        </p>
        {problem && <ActionError>{problem}</ActionError>}
        <Button variant="destructive" busy={isBusy} onClick={() => void ask()}>
          <Trash2 />
          حذف حساب و همه‌ی اطلاعات
        </Button>
      </SettingsSection>
    );
  }
  return (
    <SettingsSection title="حذف حساب" isGrave>
      <Notice tone="destructive" icon={TriangleAlert}>
        <strong className="block">این کار برگشت ندارد.</strong>
        همه‌ی اطلاعات این گوشی، نسخه‌ی همگام آن روی سرور همراه تاریخچه‌اش، و نسخه‌های پشتیبان ابری برای همیشه پاک
        می‌شوند.
      </Notice>
      {preview ? (
        <DeletionPreviewList {...preview} />
      ) : (
        <p className="px-1 text-sm">حساب سروری نداری، پس فقط اطلاعات روی این گوشی پاک می‌شود.</p>
      )}
      <TextField
        label={`برای تأیید، واژه‌ی «${DELETE_CONFIRM_WORD}» را بنویس:`}
        placeholder={DELETE_CONFIRM_WORD}
        value={word}
        disabled={isBusy}
        onChange={({ currentTarget }) => {
          setWord(currentTarget.value);
          clearError();
        }}
      />
      {problem && <ActionError>{problem}</ActionError>}
      <div className="grid grid-cols-2 gap-2">
        <Button
          variant="secondary"
          disabled={isBusy}
          onClick={() => {
            setPreview(undefined);
            clearError();
          }}
        >
          انصراف
        </Button>
        <Button
          variant="destructive"
          busy={isBusy}
          disabled={word.trim() !== DELETE_CONFIRM_WORD}
          onClick={() => void remove()}
        >
          {isBusy ? "در حال حذف…" : "حذف کن"}
        </Button>
      </div>
    </SettingsSection>
  );
}

function DeletionPreviewList({ syncRecords, backups, hasPhone }: DeletionPreview) {
  return (
    <div className="grid gap-1 px-1 text-sm">
      <p className="font-semibold">آنچه از دست می‌رود:</p>
      <ul className="grid gap-1">
        <li>• همه‌ی دانش‌آموزان، حضور و غیاب، تدریس و آزمون‌های این گوشی</li>
        {syncRecords > 0 && (
          <li>• نسخه‌ی همگام اطلاعات کلاس روی سرور ({toPersianDigits(syncRecords)} مورد) همراه تاریخچه‌اش</li>
        )}
        {backups > 0 && <li>• {toPersianDigits(backups)} نسخه‌ی پشتیبان ابری</li>}
        {hasPhone && <li>• اتصال شماره موبایل</li>}
      </ul>
    </div>
  );
}
