import { Button } from "@/shell/controls/button";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { SaveBar } from "@/shell/controls/save-bar";
import { toPersianDigits } from "@/store/rules/digits";
import { gradeOrdinalFa } from "@/store/rules/grades";
import { newGradeFor } from "./new-year-rules";
import { carriedOf, type NewYearEntry } from "./use-new-year-drafts";

interface NewYearReviewProps {
  entries: readonly NewYearEntry[];
  target: string;
  isBusy: boolean;
  error: string | undefined;
  onStart: () => void;
  onBack: () => void;
}

/** Last step: all that is going to happen, in words. */
export function NewYearReview({ entries, target, isBusy, error, onStart, onBack }: NewYearReviewProps) {
  return (
    <>
      <ul className="card rows">
        {entries.map((entry) => (
          <li key={entry.classroom.id} className="wrap-anywhere px-4 py-3 leading-[1.9]">
            {sentenceOf(entry, target)}
          </li>
        ))}
      </ul>
      <p className="px-1 text-muted-foreground text-sm leading-[1.9]">
        کلاس‌های امسال زیر «سال‌های قبل» می‌روند و فقط‌خواندنی می‌شوند؛ پرونده‌ی هر دانش‌آموز در کلاس تازه «سال‌های
        قبل» او را نشان می‌دهد. اگر اشتباه شد، از تنظیمات ← کلاس‌های من برش گردان.
      </p>
      <SaveBar className="grid gap-2">
        {error && <ErrorBanner>{error}</ErrorBanner>}
        <div className="grid grid-cols-[1fr_2fr] gap-2">
          <Button size="lg" variant="secondary" disabled={isBusy} onClick={onBack}>
            برگشت
          </Button>
          <Button size="lg" busy={isBusy} onClick={onStart}>
            شروع سال {target}
          </Button>
        </div>
      </SaveBar>
    </>
  );
}

function sentenceOf(entry: NewYearEntry, target: string): string {
  const { classroom, draft } = entry;
  const archived = `${classroom.name} (${classroom.academicYear}) بایگانی می‌شود`;
  const grade = draft.action === "skip" ? undefined : newGradeFor(draft.action, classroom.grade);
  if (!grade) return archived;
  const name = draft.newName.trim() || classroom.name;
  const students =
    draft.action === "promote"
      ? ` با ${toPersianDigits(carriedOf(entry).length)} دانش‌آموز`
      : "، بی دانش‌آموز (خودت اضافه می‌کنی)";
  return `${archived} ← کلاس تازه‌ی «${name}»، پایه‌ی ${gradeOrdinalFa(grade)}، ${target}${students}`;
}
