import { Check, ChevronRight, Copy, Sparkles } from "lucide-react";
import { useState } from "react";
import { AiConsentSheet } from "@/ai/ai-consent-sheet";
import type { HomeworkTone, ParentMessageInput } from "@/ai/prompts/parent-message";
import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { useSheetClose } from "@/shell/controls/back-button";
import { Button, Spinner } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { ActionError } from "@/shell/controls/field";
import { fieldClass } from "@/shell/controls/input";
import { Notice } from "@/shell/controls/notice";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useOpeningCount } from "@/shell/controls/use-opening-count";
import type { ParentMessageType } from "@/store/core/records";
import { useParentMessageDraft } from "./use-parent-message-draft";

const AUDIENCES = [
  { value: "parent", label: "خطاب به والدین" },
  { value: "student", label: "خطاب به دانش‌آموز" },
] as const;

const TYPES: Readonly<Record<ParentMessageType, { label: string; description: string }>> = {
  homework: { label: "تکلیف", description: "اطلاع‌رسانی تکلیف" },
  absence: { label: "غیبت/تأخیر", description: "بر اساس حضور و غیاب اخیر" },
  behavior: { label: "رفتار", description: "بر اساس رفتار و یادداشت‌ها" },
  progress: { label: "پیشرفت", description: "بر اساس پرسش کلاسی و آزمون" },
};
const TYPE_ORDER = ["homework", "absence", "behavior", "progress"] as const;

const TONES: readonly { value: HomeworkTone; label: string }[] = [
  { value: "positive", label: "تشویقی" },
  { value: "negative", label: "تذکر" },
  { value: "reminder", label: "یادآوری" },
];

export interface ParentMessageSheetProps {
  open: boolean;
  studentId: string;
  /** First name, a blank, last name. */
  studentName: string;
  /** The homework that the message is about. Without it the student's latest is taken. */
  initialContext?: Partial<Pick<ParentMessageInput, "subjectName" | "homeworkTitle">>;
  onClose: () => void;
}

/** Drafts a message about one student, which the teacher corrects and takes to the messenger. */
export function ParentMessageSheet(props: ParentMessageSheetProps) {
  const [audience, setAudience] = useState<ParentMessageInput["audience"]>("parent");
  return (
    <OneMessage
      key={useOpeningCount(props.open)}
      {...props}
      audience={audience}
      onAudienceChange={setAudience}
    />
  );
}

interface OneMessageProps extends ParentMessageSheetProps {
  audience: ParentMessageInput["audience"];
  onAudienceChange: (audience: ParentMessageInput["audience"]) => void;
}

type Step =
  { name: "type" | "tone" } | { name: "message"; type: ParentMessageType; tone?: HomeworkTone | undefined };

function OneMessage({
  open,
  studentId,
  studentName,
  initialContext,
  audience,
  onAudienceChange,
  onClose,
}: OneMessageProps) {
  const [step, setStep] = useState<Step>({ name: "type" });
  const draft = useParentMessageDraft(studentId);
  const { consentGate } = draft;
  const [firstName = studentName] = studentName.trim().split(/\s/);
  usePendingWork(open && draft.hasUnsavedText, "parent-message", "پیام ثبت‌نشده");
  useSheetClose(open && step.name !== "type", goBack);

  function write(type: ParentMessageType, homeworkTone?: HomeworkTone) {
    setStep({ name: "message", type, tone: homeworkTone });
    void draft.generate({
      messageType: type,
      audience,
      studentFirstName: firstName,
      homeworkTone,
      initialContext,
    });
  }

  function goBack() {
    draft.stop();
    draft.setMessageText("");
    setStep({ name: step.name === "message" && step.type === "homework" ? "tone" : "type" });
  }

  function changeType() {
    draft.stop();
    setStep({ name: "type" });
  }

  function close() {
    if (draft.isSaving) return;
    draft.stop();
    onClose();
  }

  return (
    <>
      <ResponsiveSheet
        open={open}
        onClose={close}
        title={`پیام به والدین — ${studentName}`}
        // A thumb that strays beside the sheet must not throw a written text away.
        closeOnBackdropClick={step.name !== "message"}
        bodyClassName="grid grid-cols-1 gap-4"
      >
        <div className="segments">
          {AUDIENCES.map(({ value, label }) => (
            <button
              key={value}
              type="button"
              aria-pressed={audience === value}
              onClick={() => onAudienceChange(value)}
            >
              {label}
            </button>
          ))}
        </div>
        {step.name === "type" && (
          <div className="grid grid-cols-2 gap-2">
            {TYPE_ORDER.map((type) => (
              <ChoiceTile
                key={type}
                {...TYPES[type]}
                onChoose={() => (type === "homework" ? setStep({ name: "tone" }) : write(type))}
              />
            ))}
          </div>
        )}
        {step.name === "tone" && (
          <>
            <StepHeader title="تکلیف — لحن پیام چی باشه؟" onBack={goBack} onChangeType={changeType} />
            <div className="grid grid-cols-3 gap-2">
              {TONES.map(({ value, label }) => (
                <ChoiceTile key={value} label={label} onChoose={() => write("homework", value)} />
              ))}
            </div>
          </>
        )}
        {step.name === "message" && (
          <>
            <StepHeader title={TYPES[step.type].label} onBack={goBack} onChangeType={changeType} />
            <MessageEditor
              draft={draft}
              onGenerate={() => write(step.type, step.tone)}
              onSave={() => void draft.saveAndCopy(step.type)}
            />
          </>
        )}
      </ResponsiveSheet>
      <AiConsentSheet
        open={consentGate.isOpen}
        description={`برای نوشتن پیام درباره‌ی ${firstName}، هوش مصنوعی به اطلاعات او نیاز دارد.`}
        onConfirm={consentGate.confirm}
        onClose={consentGate.close}
      />
    </>
  );
}

interface ChoiceTileProps {
  label: string;
  description?: string;
  onChoose: () => void;
}

function ChoiceTile({ label, description, onChoose }: ChoiceTileProps) {
  return (
    <button
      type="button"
      onClick={onChoose}
      className="option press grid min-h-14 content-center gap-0.5 px-3.5 py-2.5 text-center"
    >
      <b className="font-semibold">{label}</b>
      {description && <small className="text-muted-foreground text-xs">{description}</small>}
    </button>
  );
}

interface StepHeaderProps {
  title: string;
  onBack: () => void;
  onChangeType: () => void;
}

function StepHeader({ title, onBack, onChangeType }: StepHeaderProps) {
  return (
    <header className="-ms-2 flex items-center gap-1">
      <Button variant="ghost" size="icon" aria-label="بازگشت" onClick={onBack}>
        <ChevronRight />
      </Button>
      <h3 className="min-w-0 flex-1 font-bold">{title}</h3>
      <Button variant="text" className="text-sm" onClick={onChangeType}>
        تغییر نوع
      </Button>
    </header>
  );
}

interface MessageEditorProps {
  draft: ReturnType<typeof useParentMessageDraft>;
  onGenerate: () => void;
  onSave: () => void;
}

function MessageEditor({ draft, onGenerate, onSave }: MessageEditorProps) {
  const { messageText, warning, error, isGenerating, isSaving, isCopied } = draft;
  if (warning) return <Notice tone="warning">{warning}</Notice>;
  if (isGenerating) {
    return (
      <p role="status" className="flex min-h-46 items-center justify-center gap-2 text-muted-foreground">
        <Spinner />
        در حال تولید پیام...
      </p>
    );
  }
  const hasText = messageText.trim() !== "";
  return (
    <>
      <div className="grid gap-2">
        <textarea
          dir="rtl"
          rows={6}
          aria-label="متن پیام"
          placeholder="متن پیام اینجا نمایش داده می‌شود — می‌توانی ویرایش کنی"
          value={messageText}
          onChange={(event) => draft.setMessageText(event.target.value)}
          className={cn(fieldClass, "resize-none leading-[1.75]")}
        />
        {hasText && (
          <Button
            variant="ghost"
            size="sm"
            className="justify-self-start text-primary-ink"
            onClick={onGenerate}
          >
            <Sparkles aria-hidden className="size-4" />
            تولید مجدد با AI
          </Button>
        )}
      </div>
      {error && <ActionError>{error}</ActionError>}
      {hasText ? (
        <Button size="lg" busy={isSaving} onClick={onSave}>
          {isCopied ? <Check aria-hidden /> : <Copy aria-hidden />}
          {isCopied ? "کپی شد" : "کپی برای ارسال"}
        </Button>
      ) : (
        <Button size="lg" onClick={onGenerate}>
          <Sparkles aria-hidden />
          تولید با AI
        </Button>
      )}
    </>
  );
}
