import { bringIntoView } from "@/shell/controls/bring-into-view";
import { Button } from "@/shell/controls/button";
import type { SkipKind } from "@/store/core/records";
import { toPersianDigits, toPersianText } from "@/store/rules/digits";

interface AheadQuestionProps {
  topic: string;
  /** How many topics would be passed over. */
  count: number;
  isBusy: boolean;
  onAnswer: (kind: SkipKind) => void;
  onCancel: () => void;
}

/** Before a later topic is recorded: what becomes of those in between? */
export function AheadQuestion({ topic, count, isBusy, onAnswer, onCancel }: AheadQuestionProps) {
  return (
    <section
      ref={bringIntoView}
      aria-label="این مبحث جلوتر از برنامه است"
      className="wrap-anywhere grid gap-3 rounded-md bg-muted p-4"
    >
      <h4 className="font-bold">این مبحث جلوتر از برنامه است</h4>
      <p className="text-sm">
        مبحث «{toPersianText(topic)}» را ثبت می‌کنی؛ جلساتِ قبل از آن چه اتفاقی برایشان بیفتد؟
      </p>
      <p className="text-muted-foreground text-sm">
        {toPersianDigits(count)} مبحث تدریس‌نشده و ردنشده پیش از این مبحث است — تصمیمت روی همه‌شان یکجا اعمال
        می‌شود.
      </p>
      <Answer
        label="ثبت کردن"
        explanation="مثل جلساتِ قبلاً تدریس‌شده ثبت می‌شوند و در پیشرفت درس حساب می‌آیند"
        isBusy={isBusy}
        onPress={() => onAnswer("taught_already")}
      />
      <Answer
        label="رد کردن"
        explanation="به تعویق می‌افتند — ته صف می‌مانند تا بعداً تدریسشان کنی"
        isBusy={isBusy}
        onPress={() => onAnswer("deferred")}
      />
      <Button variant="ghost" disabled={isBusy} onClick={onCancel}>
        انصراف
      </Button>
    </section>
  );
}

interface AnswerProps {
  label: string;
  explanation: string;
  isBusy: boolean;
  onPress: () => void;
}

function Answer({ label, explanation, isBusy, onPress }: AnswerProps) {
  return (
    <button
      type="button"
      disabled={isBusy}
      onClick={onPress}
      className="option press grid gap-0.5 px-4 py-3 text-start disabled:opacity-50"
    >
      <b className="font-semibold text-primary-ink">{label}</b>
      <span className="text-muted-foreground text-sm">{explanation}</span>
    </button>
  );
}
