import { CircleCheck } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent, useState } from "react";
import { useSheetClose } from "@/shell/controls/back-button";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { fieldClass } from "@/shell/controls/input";
import { RadioChipGroup } from "@/shell/controls/radio-chip-group";
import { Sheet, SheetContent, SheetHeader, SheetTitle } from "@/shell/controls/sheet";
import { useOpeningCount } from "@/shell/controls/use-opening-count";
import { type FeedbackKind, feedbackService } from "./feedback-service";

const KINDS: readonly { value: FeedbackKind; label: string }[] = [
  { value: "bug", label: "گزارش مشکل" },
  { value: "suggestion", label: "پیشنهاد" },
  { value: "question", label: "پرسش" },
];
const LEAST_TEXT = 5;
const THANKS_MS = 1600;

interface FeedbackSheetProps {
  open: boolean;
  onClose: () => void;
  /** Leaves the teacher no choice of another kind. */
  initialKind?: FeedbackKind;
  placeholder?: string;
}

export function FeedbackSheet({
  open,
  onClose,
  initialKind,
  placeholder = "متن پیام — هرچه دقیق‌تر، سریع‌تر درستش می‌کنیم",
}: FeedbackSheetProps) {
  const [chosenKind, setChosenKind] = useState<FeedbackKind>("bug");
  const kind = initialKind ?? chosenKind;
  const opening = useOpeningCount(open);
  useSheetClose(open, onClose);
  return (
    <Sheet open={open} onOpenChange={(isOpen) => isOpen || onClose()}>
      {/* A thumb that strays beside the sheet must not throw a written message away. */}
      <SheetContent side="bottom" dismissOnOutsidePointer={false}>
        <SheetHeader>
          <SheetTitle>بازخورد به دورویک معلم</SheetTitle>
        </SheetHeader>
        <FeedbackForm key={opening} kind={kind} placeholder={placeholder} onDone={onClose}>
          {initialKind ? (
            <span className="badge justify-self-start bg-accent text-accent-foreground">بازخورد طرح درس</span>
          ) : (
            <RadioChipGroup value={kind} onChange={setChosenKind} options={KINDS} />
          )}
        </FeedbackForm>
      </SheetContent>
    </Sheet>
  );
}

interface FeedbackFormProps {
  kind: FeedbackKind;
  placeholder: string;
  onDone: () => void;
  children: ReactNode;
}

function FeedbackForm({ kind, placeholder, onDone, children }: FeedbackFormProps) {
  const [text, setText] = useState("");
  const [state, setState] = useState<"writing" | "sending" | "failed" | "sent">("writing");

  const finish = useEffectEvent(onDone);
  useEffect(() => {
    if (state !== "sent") return;
    const timer = setTimeout(() => finish(), THANKS_MS);
    return () => clearTimeout(timer);
  }, [state]);

  if (state === "sent") {
    return (
      <p role="status" className="grid justify-items-center gap-3 px-4 py-12 font-semibold text-lg">
        <CircleCheck className="size-12 text-success" />
        پیامت رسید — ممنون!
      </p>
    );
  }
  return (
    <form
      className="grid gap-3 p-4"
      onSubmit={async (event) => {
        event.preventDefault();
        setState("sending");
        setState((await feedbackService.submit(kind, text)) ? "sent" : "failed");
      }}
    >
      {children}
      <textarea
        aria-label="متن پیام"
        rows={5}
        maxLength={2000}
        placeholder={placeholder}
        value={text}
        readOnly={state === "sending"}
        onChange={(event) => setText(event.target.value)}
        className={cn(fieldClass, "resize-none")}
      />
      {state === "failed" && (
        <ErrorBanner>ارسال ناموفق بود — اتصال اینترنت را بررسی کن و دوباره تلاش کن.</ErrorBanner>
      )}
      <Button type="submit" disabled={text.trim().length < LEAST_TEXT} busy={state === "sending"}>
        {state === "sending" ? "در حال ارسال…" : "ارسال بازخورد"}
      </Button>
    </form>
  );
}
