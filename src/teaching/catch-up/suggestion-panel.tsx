import { Sparkles } from "lucide-react";
import { useState } from "react";
import { Button, Spinner } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { toPersianDigits } from "@/store/rules/digits";
import { SuggestionCard } from "./suggestion-card";
import type { BehindSubject } from "./use-remedial-plan";

interface SuggestionPanelProps {
  classroomId: string;
  subject: BehindSubject;
  remainingCalls: number;
  onGenerate: (isForced: boolean) => void;
}

/** Which topics of a subject could be taught together. */
export function SuggestionPanel({ classroomId, subject, remainingCalls, onGenerate }: SuggestionPanelProps) {
  const [openPair, setOpenPair] = useState<string>();
  const { suggestions: state, merges, subjectId } = subject;

  switch (state.status) {
    case "not_configured":
      return (
        <p className="text-muted-foreground text-sm">هوش مصنوعی هنوز فعال نشده. یک بار به اینترنت وصل شو.</p>
      );
    case "loading":
      return (
        <p role="status" className="flex min-h-12 items-center gap-2 text-muted-foreground text-sm">
          <Spinner />
          در حال بررسی امکان ادغام مبحث‌ها...
        </p>
      );
    case "error":
      return (
        <div className="grid gap-2">
          <ActionError>{state.error}</ActionError>
          <Button variant="secondary" onClick={() => onGenerate(true)}>
            تلاش مجدد
          </Button>
        </div>
      );
    case "idle":
      return (
        <div className="grid gap-2">
          <p className="text-sm">هوش مصنوعی می‌تواند برای این درس پیشنهاد ادغام مبحث‌ها بدهد.</p>
          <p className="text-muted-foreground text-xs">
            یک درخواست هوش مصنوعی مصرف می‌شود — امروز {toPersianDigits(remainingCalls)} درخواست دیگر داری.
          </p>
          <Button variant="quiet" onClick={() => onGenerate(false)}>
            <Sparkles aria-hidden />
            پیشنهاد ادغام بگیر
          </Button>
        </div>
      );
    case "success":
      break;
  }

  const { suggestions } = state;
  if (!suggestions.length) {
    return (
      <p className="text-muted-foreground text-sm">
        پیشنهاد ادغام منطقی‌ای پیدا نشد — این درس را به‌صورت معمول جلو ببر
      </p>
    );
  }
  const mergedIds = new Set(
    merges
      .filter(({ isToCome }) => isToCome)
      .flatMap(({ sourceItems }) => sourceItems.map((item) => item.lessonContentId)),
  );
  return (
    <div className="grid grid-cols-1 gap-3">
      <div className="flex flex-wrap items-center gap-2">
        <h3 className="grow font-bold">پیشنهادات ادغام ({toPersianDigits(suggestions.length)})</h3>
        <Button variant="ghost" size="sm" className="text-primary-ink" onClick={() => onGenerate(true)}>
          تولید مجدد
        </Button>
      </div>
      {suggestions.map((suggestion) => {
        const { topicAId, topicBId } = suggestion;
        const pair = `${topicAId} ${topicBId}`;
        return (
          <SuggestionCard
            key={pair}
            classroomId={classroomId}
            subjectId={subjectId}
            suggestion={suggestion}
            isMerged={mergedIds.has(topicAId) || mergedIds.has(topicBId)}
            isOpen={openPair === pair}
            onToggle={() => setOpenPair(openPair === pair ? undefined : pair)}
          />
        );
      })}
    </div>
  );
}
