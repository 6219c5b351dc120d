import { CalendarCheck, Lightbulb, UserPlus } from "lucide-react";
import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";
import { cn } from "@/shell/controls/cn";
import { EmptyState, emptyStateActionClass } from "@/shell/controls/empty-state";
import type { MeetingSuggestion, MeetingSuggestionResult } from "./meeting-suggestions";

interface MeetingSuggestionsBlockProps {
  result: MeetingSuggestionResult;
  isLoading: boolean;
}

export function MeetingSuggestionsBlock({ result, isLoading }: MeetingSuggestionsBlockProps) {
  if (isLoading) return <div className="skeleton h-28" />;
  if (result.status === "empty-class") {
    return (
      <EmptyState
        icon={UserPlus}
        title="پیشنهاد جلسه به کلاس واقعی نیاز دارد"
        description="اول دانش‌آموزهای کلاست را ثبت کن"
      >
        <Link href={linkTo("/students/new")} className={emptyStateActionClass}>
          افزودن دانش‌آموز
        </Link>
      </EmptyState>
    );
  }
  if (result.status === "sparse") {
    return (
      <EmptyState
        icon={CalendarCheck}
        tone="sky"
        title="هنوز داده‌ی کافی از حضور، رفتار یا ارزشیابی ثبت نشده"
        description="پیشنهاد جلسه وقتی معنا دارد که اپ شرایط واقعی کلاس را بشناسد؛ با کار روزمره در اپ، پیشنهادها خودشان سراغت می‌آیند"
      >
        <div className="mt-3 flex flex-wrap justify-center gap-2">
          <Link href={linkTo("/attendance/today")} className="chip press touch-area">
            ثبت حضور و غیاب
          </Link>
          <Link href={linkTo("/students")} className="chip press touch-area">
            ثبت رفتار
          </Link>
          <Link href={linkTo("/exam/new")} className="chip press touch-area">
            ثبت ارزشیابی
          </Link>
        </div>
      </EmptyState>
    );
  }
  if (result.suggestions.length === 0) {
    return (
      <EmptyState
        icon={CalendarCheck}
        tone="mint"
        title="الان مورد فوری‌ای برای جلسه نمی‌بینیم"
        description="همه‌چیز رو به جلو است"
      />
    );
  }
  return (
    <ul className="grid gap-2">
      {result.suggestions.map((suggestion) => (
        <MeetingSuggestionCard key={suggestion.id} suggestion={suggestion} />
      ))}
    </ul>
  );
}

function MeetingSuggestionCard({ suggestion }: { suggestion: MeetingSuggestion }) {
  const isHigh = suggestion.priority === "high";
  return (
    <li
      className={cn(
        "flex items-center gap-3 rounded-lg border px-4 py-2.5",
        isHigh ? "border-warning/45 bg-warning-tint/45" : "border-card-line bg-card",
      )}
    >
      <Lightbulb aria-hidden className={isHigh ? "text-warning-mark" : "text-muted-foreground"} />
      <div className="wrap-anywhere">
        <p className="font-semibold">{suggestion.studentName}</p>
        <p className={cn("text-sm", isHigh && "text-warning-foreground")}>{suggestion.reason}</p>
      </div>
    </li>
  );
}
