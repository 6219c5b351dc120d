import { BookmarkCheck, Check, Pencil, RefreshCw, Sparkles } from "lucide-react";
import { useEffect, useId, useState } from "react";
import { AiConsentSheet } from "@/ai/ai-consent-sheet";
import { splitAnalysis } from "@/ai/prompts/monthly-analysis";
import { useAiConsentGate } from "@/ai/use-ai-consent-gate";
import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { bringIntoView } from "@/shell/controls/bring-into-view";
import { Button, Spinner } from "@/shell/controls/button";
import { Checkbox } from "@/shell/controls/checkbox";
import { cn } from "@/shell/controls/cn";
import { CopyButton } from "@/shell/controls/copy-button";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { fieldClass } from "@/shell/controls/input";
import { takeLostFocus } from "@/shell/controls/take-lost-focus";
import { useFocusBack } from "@/shell/controls/use-focus-back";
import { AnalysisBlocks } from "./analysis-blocks";
import type { AnalysisDraftKey, AnalysisDraftState } from "./analysis-draft-store";
import { forgetAnalysisError, useAnalysisRun, writeAnalysis } from "./analysis-runs";
import { formatSavedAt } from "./format-saved-at";
import type { StudentMonthReport } from "./student-month-report";
import { analysisDraftStore } from "./use-analysis-draft";

interface ParentNoteProps {
  wantsParentNote: boolean;
  onParentNoteChange: (isWanted: boolean) => void;
}

interface AnalysisCardProps extends ParentNoteProps {
  draftKey: AnalysisDraftKey | undefined;
  draft: AnalysisDraftState;
  /** Of the same student and month. */
  report: StudentMonthReport;
}

export function AnalysisCard({ draftKey, draft, report, ...parentNote }: AnalysisCardProps) {
  const { text, status } = draft;
  const run = useAnalysisRun(draftKey);
  const consentGate = useAiConsentGate();
  const [isEditing, setEditing] = useState(false);
  const hasText = text.trim() !== "";
  usePendingWork(
    hasText && ["pending", "saving", "error"].includes(status),
    "student-analysis",
    "تحلیل این ماه",
  );

  useEffect(() => {
    const shown = draft.key;
    return shown && (() => forgetAnalysisError(shown));
  }, [draft.key]);

  async function generate() {
    if (!draftKey) return;
    const outcome = await writeAnalysis(draftKey, report, parentNote.wantsParentNote);
    if (outcome === "written") setEditing(false);
    else if (outcome === "consent_required") consentGate.handleAiError(outcome, generate);
  }

  return (
    <section className="card grid gap-3 p-4">
      <h2 className="font-bold text-lg">تحلیل این ماه</h2>
      {run === "running" ? (
        <p role="status" className="flex min-h-30 items-center justify-center gap-2 text-muted-foreground">
          <Spinner />
          در حال تحلیل...
        </p>
      ) : (
        <>
          {run && <ErrorBanner>{run.error}</ErrorBanner>}
          {hasText || isEditing ? (
            <WrittenAnalysis
              draft={draft}
              isEditing={isEditing}
              onEditingChange={setEditing}
              onReplace={() => void generate()}
              {...parentNote}
            />
          ) : status === "loading" ? (
            <p className="text-muted-foreground">در حال بارگذاری...</p>
          ) : status === "error" ? (
            <>
              <ErrorBanner>خطا در بارگذاری اطلاعات</ErrorBanner>
              <Button variant="secondary" onClick={() => analysisDraftStore.retry()}>
                دوباره
              </Button>
            </>
          ) : (
            <>
              <p className="text-muted-foreground text-sm">
                نقاط قوت، جاهایی که نیاز به کار دارد، روند نسبت به ماه قبل و چند پیشنهاد؛ از روی داده‌ی ثبت‌شده‌ی
                همین ماه.
              </p>
              <ParentNoteChoice {...parentNote} />
              <Button size="lg" onClick={() => void generate()}>
                <Sparkles aria-hidden />
                تحلیل این ماه با AI
              </Button>
            </>
          )}
        </>
      )}
      <AiConsentSheet
        open={consentGate.isOpen}
        description="برای نوشتن تحلیل ماهانه، هوش مصنوعی به اطلاعات این دانش‌آموز نیاز دارد."
        onConfirm={consentGate.confirm}
        onClose={consentGate.close}
      />
    </section>
  );
}

interface WrittenAnalysisProps extends ParentNoteProps {
  draft: AnalysisDraftState;
  isEditing: boolean;
  onEditingChange: (isEditing: boolean) => void;
  onReplace: () => void;
}

function WrittenAnalysis({
  draft,
  isEditing,
  onEditingChange,
  onReplace,
  ...parentNote
}: WrittenAnalysisProps) {
  const { text, savedAt } = draft;
  const [isConfirming, setConfirming] = useState(false);
  const askButton = useFocusBack(isConfirming);
  const question = useId();
  const blocks = splitAnalysis(text);
  const parents = blocks?.find(({ key }) => key === "parents")?.items.join(" ");
  const savedTime = savedAt && formatSavedAt(savedAt);
  return (
    <>
      {isEditing ? (
        <textarea
          dir="rtl"
          rows={12}
          aria-label="متن تحلیل"
          value={text}
          onChange={(event) => analysisDraftStore.edit(event.target.value)}
          className={cn(fieldClass, "resize-none leading-[1.75]")}
        />
      ) : (
        <AnalysisBlocks text={text} blocks={blocks} />
      )}
      <SaveLine draft={draft} />
      <div className="grid grid-cols-2 gap-2">
        <CopyButton label="کپی متن" text={text} />
        <Button variant="secondary" onClick={() => onEditingChange(!isEditing)}>
          {isEditing ? <Check aria-hidden /> : <Pencil aria-hidden />}
          {isEditing ? "تمام" : "ویرایش"}
        </Button>
      </div>
      {parents && <CopyButton label="کپی فقط یادداشت اولیا" text={parents} />}
      {isConfirming ? (
        <div
          ref={openQuestion}
          tabIndex={-1}
          role="alertdialog"
          aria-label="جایگزینی تحلیل ذخیره‌شده"
          aria-describedby={question}
          className="grid gap-3 rounded-md bg-muted p-3.5"
        >
          <p id={question}>
            تحلیل ذخیره‌شده‌ی این ماه{savedTime && ` (${savedTime})`} با تحلیل تازه جایگزین می‌شود و ویرایش‌هایت
            از بین می‌رود. ادامه بدهم؟
          </p>
          <ParentNoteChoice {...parentNote} />
          <div className="grid grid-cols-2 gap-2">
            <Button onClick={onReplace}>جایگزین کن</Button>
            <Button variant="outline" onClick={() => setConfirming(false)}>
              نه، بماند
            </Button>
          </div>
        </div>
      ) : (
        <Button ref={askButton} variant="quiet" size="lg" onClick={() => setConfirming(true)}>
          <RefreshCw aria-hidden />
          تحلیل دوباره
        </Button>
      )}
    </>
  );
}

function openQuestion(question: HTMLElement | null): void {
  takeLostFocus(question);
  bringIntoView(question);
}

function ParentNoteChoice({ wantsParentNote, onParentNoteChange }: ParentNoteProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is the label's first child.
    <label className="flex min-h-11 cursor-pointer items-center gap-3">
      <Checkbox checked={wantsParentNote} onChange={(event) => onParentNoteChange(event.target.checked)} />
      <span>یادداشت برای اولیا هم نوشته شود</span>
    </label>
  );
}

function SaveLine({ draft: { status, hasSaved, savedAt } }: { draft: AnalysisDraftState }) {
  const time = savedAt && formatSavedAt(savedAt);
  return (
    <div role="status" className="flex min-h-8 items-center gap-2 text-muted-foreground text-sm">
      {status === "pending" || status === "saving" ? (
        <>
          <Spinner />
          در حال ذخیره…
        </>
      ) : status === "error" ? (
        <>
          <span className="font-medium text-destructive-foreground">ذخیره نشد</span>
          <Button variant="secondary" size="xs" onClick={() => analysisDraftStore.retry()}>
            دوباره
          </Button>
        </>
      ) : (
        hasSaved && (
          <>
            <BookmarkCheck aria-hidden className="size-4 text-success-foreground" />
            {time ? `ذخیره شد · ${time}` : "ذخیره شد"}
          </>
        )
      )}
    </div>
  );
}
