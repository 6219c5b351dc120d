import { toPersianDigits } from "@/store/rules/digits";
import { dayTitle, monthTitle } from "@/store/rules/jalali-months";
import { heroMetric, monthSummarySentence, reportHasData } from "./month-summary";
import type { TeacherMonthReport } from "./teacher-month-report";

/** The month in one figure and one sentence. */
export function MonthHero({ report }: { report: TeacherMonthReport }) {
  const { value, label } = heroMetric(report);
  return (
    <section className="grid gap-2 px-1 pb-2">
      <p className="flex flex-wrap items-center gap-2 font-semibold text-muted-foreground text-sm">
        {monthTitle(report.month)}
        {report.partial && <span className="badge badge-now">تا امروز، {dayTitle(report.through)}</span>}
      </p>
      {reportHasData(report) && (
        <p className="flex items-center gap-4">
          <b className="font-extrabold text-[4.25rem] text-primary-ink leading-[1.15]">
            {toPersianDigits(value)}
          </b>
          <span className="max-w-[16rem] font-semibold">{label}</span>
        </p>
      )}
      <p className="max-w-[44rem] text-muted-foreground">{monthSummarySentence(report)}</p>
    </section>
  );
}
