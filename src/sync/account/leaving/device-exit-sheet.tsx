import { FileDown, LogOut, TriangleAlert } from "lucide-react";
import { useRef, useState } from "react";
import { Button, Spinner } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { Notice } from "@/shell/controls/notice";
import { ProgressBar } from "@/shell/controls/progress-bar";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { startAfresh } from "@/shell/device/start-afresh";
import { toPersianDigits } from "@/store/rules/digits";
import { webDownloadConfirmText } from "../../backup/account-data-texts";
import { preReplaceFileName, saveBackupBeforeReplace } from "../../backup/save-before-replace";
import { WebDownloadQuestion } from "../../backup/web-download-question";
import { initialUploadPercent } from "../../engine/sync-state-texts";
import { useSyncStatus } from "../../engine/use-sync-status";
import { Points } from "../points";
import { deviceExitService, type UnsentReason } from "./device-exit-service";
import { DEVICE_EXIT_TEXT, type ExitMode, unsentReasonText } from "./device-exit-texts";
import { WIPE_ERROR_TEXT } from "./wipe";

const NOT_SAVED = "ذخیره‌ی فایل ناموفق بود، پس چیزی پاک نشد. دوباره امتحان کن.";
const NOTHING_WIPED = "چیزی پاک نشد. اطلاعات این دستگاه سر جایش است.";

interface DeviceExitSheetProps {
  open: boolean;
  mode: ExitMode;
  onClose: () => void;
  onLeft?: () => void;
}

type Step =
  | { name: "confirm" | "sending" | "unsent" | "discard" }
  | { name: "web_confirm"; file: string; answer: (isSaved: boolean) => void }
  /** `allowUnsent` is that of the attempt, for the next one. */
  | { name: "working" | "blocked" | "error"; allowUnsent: boolean };

const FIRST: Step = { name: "confirm" };

/** Leads the teacher off this device, and wipes nothing that she could still miss without saying so. */
export function DeviceExitSheet({ open, mode, onClose, onLeft = startAfresh }: DeviceExitSheetProps) {
  const [step, setStep] = useState<Step>(FIRST);
  const [unsent, setUnsent] = useState<{ count: number; reason: UnsentReason }>({ count: 0, reason: "busy" });
  const [note, setNote] = useState<string>();
  const [isBusy, setBusy] = useState(false);
  const { initialUpload } = useSyncStatus();
  /** Whatever comes in for an opening that is over changes nothing. */
  const visit = useRef({ isOver: false });
  const text = DEVICE_EXIT_TEXT[mode];
  const isAccount = mode === "account";

  function close() {
    // A blocked deletion can't be called off: the records go as soon as the other tab is closed.
    if (step.name === "working" || step.name === "blocked") return;
    visit.current.isOver = true;
    visit.current = { isOver: false };
    if (step.name === "web_confirm") step.answer(false);
    setStep(FIRST);
    setNote(undefined);
    setBusy(false);
    onClose();
  }

  async function sendAndLeave() {
    const { current } = visit;
    setBusy(true);
    try {
      const result = await deviceExitService.sendPending({
        isCancelled: () => current.isOver,
        onProgress(waiting) {
          if (current.isOver || waiting === 0) return;
          setUnsent({ count: waiting, reason: "busy" });
          setStep({ name: "sending" });
        },
      });
      if (current.isOver) return;
      if (result.ok) await leave(false);
      else showUnsent(result.unsent, result.reason);
    } catch {
      if (current.isOver) return;
      setNote(WIPE_ERROR_TEXT.wipe_failed);
      setStep({ name: "error", allowUnsent: false });
    }
    setBusy(false);
  }

  function showUnsent(count: number, reason: UnsentReason) {
    setUnsent({ count, reason });
    setNote(undefined);
    setStep({ name: "unsent" });
  }

  async function leave(allowUnsent: boolean) {
    setStep({ name: "working", allowUnsent });
    const result = await deviceExitService
      .logout({ allowUnsent })
      .catch(() => ({ ok: false, error: "wipe_failed" }) as const);
    if (result.ok) return onLeft();
    if (result.error === "unsent") return showUnsent(result.unsent, "busy");
    setNote(WIPE_ERROR_TEXT[result.error]);
    setStep({ name: result.error === "wipe_blocked" ? "blocked" : "error", allowUnsent });
  }

  async function saveAndLeave() {
    const { current } = visit;
    const askingStep = step;
    setBusy(true);
    setNote(undefined);
    const result = await saveBackupBeforeReplace({
      fileName: (time) => preReplaceFileName(time).replace("before-account-data", "before-logout"),
      confirmWebDownload: (file) =>
        new Promise((resolve) => {
          if (current.isOver) return resolve(false);
          setStep({ name: "web_confirm", file, answer: resolve });
        }),
    });
    if (current.isOver) return;
    if (result.ok) {
      await leave(true);
    } else {
      setNote(result.reason === "failed" ? NOT_SAVED : NOTHING_WIPED);
      setStep(askingStep);
    }
    setBusy(false);
  }

  const stay = (
    <Button variant="secondary" size="lg" onClick={close}>
      بمان
    </Button>
  );
  const leaveWithFile = (
    <>
      <Button size="lg" busy={isBusy} onClick={() => void saveAndLeave()}>
        <FileDown />
        {text.backup}
      </Button>
      <Button variant="destructive" size="lg" disabled={isBusy} onClick={() => setStep({ name: "discard" })}>
        {text.discard}
      </Button>
    </>
  );
  const isAboutUnsent = isAccount && (step.name === "unsent" || step.name === "discard");

  return (
    <ResponsiveSheet
      open={open}
      onClose={close}
      title={isAboutUnsent ? "تغییرهایی که هنوز نرفته‌اند" : text.title}
      closeOnBackdropClick={!["sending", "working", "blocked", "web_confirm"].includes(step.name)}
    >
      <div className="grid gap-4">
        {step.name === "confirm" && (
          <>
            {note && (
              <Notice tone="neutral" role="status">
                {note}
              </Notice>
            )}
            {text.warning && (
              <Notice tone="warning" icon={TriangleAlert}>
                {text.warning}
              </Notice>
            )}
            <Points points={text.points} />
            <div className="grid gap-2.5">
              {isAccount ? (
                <Button size="lg" busy={isBusy} onClick={() => void sendAndLeave()}>
                  <LogOut />
                  {text.title}
                </Button>
              ) : (
                leaveWithFile
              )}
              {stay}
            </div>
          </>
        )}
        {step.name === "sending" && (
          <>
            <p role="status" className="flex items-start gap-2">
              <Spinner className="mt-1.5 flex-none" />
              در حال فرستادن {toPersianDigits(unsent.count)} تغییر به سرور… اینترنت را قطع نکن.
            </p>
            {initialUpload && (
              <ProgressBar label="فرستادن به سرور" value={initialUploadPercent(initialUpload)} />
            )}
            {stay}
          </>
        )}
        {step.name === "unsent" && (
          <>
            <p>
              {toPersianDigits(unsent.count)} تغییر هنوز به سرور نرسیده ({unsentReasonText(unsent.reason)}).
              اگر بی آن‌ها خارج شوی، برای همیشه از بین می‌روند.
            </p>
            {note && (
              <Notice tone="neutral" role="status">
                {note}
              </Notice>
            )}
            <div className="grid gap-2.5">
              {leaveWithFile}
              {stay}
            </div>
          </>
        )}
        {step.name === "discard" && (
          <>
            <p>
              {isAccount
                ? `مطمئنی؟ ${toPersianDigits(unsent.count)} تغییر برای همیشه از بین می‌رود.`
                : "مطمئنی؟ همه‌ی اطلاعات دورویک روی این دستگاه برای همیشه پاک می‌شود."}
            </p>
            <div className="grid gap-2.5">
              <Button variant="destructive" size="lg" onClick={() => void leave(true)}>
                {text.discardConfirm}
              </Button>
              {stay}
            </div>
          </>
        )}
        {step.name === "web_confirm" && (
          <WebDownloadQuestion question={webDownloadConfirmText(step.file)} onAnswer={step.answer} />
        )}
        {step.name === "working" && (
          <>
            {/* The next try waits until the browser gives the database free, so what stands in its way stays in sight. */}
            {note && <ActionError>{note}</ActionError>}
            <p role="status" className="flex items-start gap-2">
              <Spinner className="mt-1.5 flex-none" />
              در حال پاک کردن اطلاعات این دستگاه…
            </p>
          </>
        )}
        {(step.name === "blocked" || step.name === "error") && (
          <>
            <ActionError>{note}</ActionError>
            <div className="grid gap-2.5">
              <Button size="lg" onClick={() => void leave(step.allowUnsent)}>
                دوباره امتحان کن
              </Button>
              {step.name === "error" && stay}
            </div>
          </>
        )}
      </div>
    </ResponsiveSheet>
  );
}
