import { type ReactNode, useId } from "react";
import { toPersianDigits } from "@/store/rules/digits";

interface MonthReportSectionProps {
  title: ReactNode;
  note?: string;
  children: ReactNode;
}

/** One card of the month's report. */
export function MonthReportSection({ title, note, children }: MonthReportSectionProps) {
  const id = useId();
  return (
    <section aria-labelledby={id} className="card grid min-w-0 content-start gap-3.5 p-4">
      <header>
        <h2 id={id} className="flex items-center gap-2 font-bold text-lg">
          {title}
        </h2>
        {note && <p className="text-muted-foreground text-sm">{toPersianDigits(note)}</p>}
      </header>
      {children}
    </section>
  );
}
