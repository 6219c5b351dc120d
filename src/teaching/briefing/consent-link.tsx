import { ChevronLeft, Sparkles } from "lucide-react";
import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";

/** In place of a briefing that needs the teacher's consent. */
export function ConsentLink() {
  return (
    <Link
      href={`${linkTo("/settings")}#privacy`}
      // Two lines on a phone, in the height that is kept for one.
      className="card flex min-h-14 items-center gap-2.5 px-4 py-1 font-medium text-sm active:bg-muted"
    >
      <Sparkles aria-hidden className="flex-none text-primary-ink" />
      <span className="min-w-0 flex-1">خلاصه‌ی هوشمند روزانه را از تنظیمات ← هوش مصنوعی روشن کن</span>
      <ChevronLeft aria-hidden className="flex-none text-muted-foreground" />
    </Link>
  );
}
