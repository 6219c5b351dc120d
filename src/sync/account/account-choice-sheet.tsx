import { type ReactNode, useState } from "react";
import { Button } from "@/shell/controls/button";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { db } from "@/store/core/db";
import type { SyncAccountChoice, SyncCounts } from "@/store/core/sync-settings";
import {
  ACCOUNT_DATA_CANCELLED,
  ACCOUNT_DATA_CONFIRM,
  ACCOUNT_DATA_DONE,
  ACCOUNT_DATA_FAILED,
  ACCOUNT_DATA_POINTS,
  ACCOUNT_DATA_TITLE,
  androidBackupLocationText,
  CANCEL,
  CHOICE_ACCOUNT_BUTTON,
  CHOICE_ACCOUNT_TEXT,
  CHOICE_LATER_BUTTON,
  CHOICE_LATER_TEXT,
  CHOICE_LOCAL_LABEL,
  CHOICE_MERGE_BUTTON,
  CHOICE_MERGE_TEXT,
  CHOICE_SERVER_LABEL,
  CHOICE_TITLE,
  choiceIntro,
  MERGE_DONE,
  sideCountsText,
  webBackupLocationText,
  webDownloadConfirmText,
} from "../backup/account-data-texts";
import { saveBackupBeforeReplace } from "../backup/save-before-replace";
import { WebDownloadQuestion } from "../backup/web-download-question";
import { requestAppSyncRound } from "../engine/app-sync";
import { mergeIntoAccount, takeAccountData } from "./account-choice";
import { useAccountPrompts } from "./account-prompts-state";
import { Points } from "./points";

interface AccountChoiceSheetProps {
  open: boolean;
  choice: SyncAccountChoice | null;
  phone: string | null;
  /** True from her answer until she has read what became of it. */
  onAnswering: (isAnswering: boolean) => void;
}

type View =
  | { name: "choose" }
  | { name: "confirm" }
  | { name: "web_confirm"; file: string; answer: (isSaved: boolean) => void }
  | { name: "result"; message: string };

/** Asks what becomes of this device's records and the account's. Until she decides, none travel. */
export function AccountChoiceSheet({ open, choice, phone, onAnswering }: AccountChoiceSheetProps) {
  const [view, setView] = useState<View>({ name: "choose" });
  const [isBusy, setBusy] = useState(false);

  function close() {
    if (isBusy) return;
    if (choice) useAccountPrompts.setState({ postponedChoice: choice.at });
    setView({ name: "choose" });
    onAnswering(false);
  }

  /** Works for the sentence that tells the outcome; a failing database leaves everything as it was. */
  async function answer(work: () => Promise<{ ok: boolean; message: string }>) {
    setBusy(true);
    onAnswering(true);
    const { ok, message } = await work().catch(() => ({ ok: false, message: ACCOUNT_DATA_CANCELLED }));
    setBusy(false);
    setView({ name: "result", message });
    if (ok) void requestAppSyncRound("foreground").catch(() => undefined);
  }

  async function merge() {
    const { ok } = await mergeIntoAccount(db);
    return { ok, message: ok ? MERGE_DONE : ACCOUNT_DATA_CANCELLED };
  }

  async function replace() {
    const result = await takeAccountData(db, () =>
      saveBackupBeforeReplace({ confirmWebDownload: askWhetherSaved }),
    );
    if (!result.ok) {
      const message = result.reason === "failed" ? ACCOUNT_DATA_FAILED : ACCOUNT_DATA_CANCELLED;
      return { ok: false, message };
    }
    const place = result.location === "download" ? webBackupLocationText : androidBackupLocationText;
    return { ok: true, message: `${place(result.name)} ${ACCOUNT_DATA_DONE}` };
  }

  const askWhetherSaved = (file: string) =>
    new Promise<boolean>((resolve) => {
      setView({
        name: "web_confirm",
        file,
        answer(isSaved) {
          setView({ name: "confirm" });
          resolve(isSaved);
        },
      });
    });

  const isReplacing = view.name === "confirm" || view.name === "web_confirm";
  return (
    <ResponsiveSheet
      open={open}
      onClose={close}
      title={isReplacing ? ACCOUNT_DATA_TITLE : CHOICE_TITLE}
      closeOnBackdropClick={!isBusy}
    >
      {view.name === "choose" && choice && phone && (
        <ChoiceView
          choice={choice}
          phone={phone}
          isBusy={isBusy}
          onMerge={() => void answer(merge)}
          onReplace={() => setView({ name: "confirm" })}
          onLater={close}
        />
      )}
      {view.name === "confirm" && (
        <div className="grid gap-4">
          <Points points={ACCOUNT_DATA_POINTS} />
          <div className="grid gap-2.5">
            <Button size="lg" busy={isBusy} onClick={() => void answer(replace)}>
              {ACCOUNT_DATA_CONFIRM}
            </Button>
            <Button
              variant="secondary"
              size="lg"
              disabled={isBusy}
              onClick={() => setView({ name: "choose" })}
            >
              {CANCEL}
            </Button>
          </div>
        </div>
      )}
      {view.name === "web_confirm" && (
        <WebDownloadQuestion question={webDownloadConfirmText(view.file)} onAnswer={view.answer} />
      )}
      {view.name === "result" && (
        <div className="grid gap-4">
          <p role="status" className="wrap-anywhere">
            {view.message}
          </p>
          <Button variant="secondary" size="lg" onClick={close}>
            باشه
          </Button>
        </div>
      )}
    </ResponsiveSheet>
  );
}

interface ChoiceViewProps {
  choice: SyncAccountChoice;
  phone: string;
  isBusy: boolean;
  onMerge: () => void;
  onReplace: () => void;
  onLater: () => void;
}

function ChoiceView({ choice, phone, isBusy, onMerge, onReplace, onLater }: ChoiceViewProps) {
  return (
    <div className="grid gap-4">
      <p>{choiceIntro(phone)}</p>
      <dl className="grid grid-cols-2 gap-2.5">
        <Side label={CHOICE_LOCAL_LABEL} counts={choice.local} />
        <Side label={CHOICE_SERVER_LABEL} counts={choice.server} />
      </dl>
      <Option text={CHOICE_MERGE_TEXT}>
        <Button size="lg" busy={isBusy} onClick={onMerge}>
          {CHOICE_MERGE_BUTTON}
        </Button>
      </Option>
      <Option text={CHOICE_ACCOUNT_TEXT}>
        <Button variant="quiet" size="lg" disabled={isBusy} onClick={onReplace}>
          {CHOICE_ACCOUNT_BUTTON}
        </Button>
      </Option>
      <Option text={CHOICE_LATER_TEXT}>
        <Button variant="secondary" size="lg" disabled={isBusy} onClick={onLater}>
          {CHOICE_LATER_BUTTON}
        </Button>
      </Option>
    </div>
  );
}

function Side({ label, counts }: { label: string; counts: SyncCounts }) {
  return (
    <div className="rounded-md bg-muted px-3 py-2.5">
      <dt className="text-muted-foreground text-xs">{label}</dt>
      <dd className="font-semibold">{sideCountsText(counts)}</dd>
    </div>
  );
}

function Option({ text, children }: { text: string; children: ReactNode }) {
  return (
    <div className="grid gap-2.5 border-line border-t pt-4">
      <p className="text-muted-foreground text-sm">{text}</p>
      {children}
    </div>
  );
}
