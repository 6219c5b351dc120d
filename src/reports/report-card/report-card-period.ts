import { gregorianToShamsiDisplay } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { monthRange, monthTitle } from "@/store/rules/jalali-months";

export type ReportCardPeriod =
  | { kind: "month"; jy: number; jm: number }
  /** `startYear` is the Jalali year in which the school year starts. */
  | { kind: "term"; term: 1 | 2; startYear: number }
  /** Two local days, in either order. */
  | { kind: "custom"; start: string; end: string };

/** Local days, both included. */
export interface DateRange {
  start: string;
  end: string;
}

interface MonthChoice {
  jy: number;
  jm: number;
  label: string;
}

export function periodRange(period: ReportCardPeriod): DateRange {
  switch (period.kind) {
    case "month":
      return monthRange(`${period.jy}-${period.jm}`);
    case "term": {
      const { term, startYear } = period;
      const [first, last] =
        term === 1 ? [`${startYear}-7`, `${startYear}-10`] : [`${startYear}-11`, `${startYear + 1}-3`];
      return { start: monthRange(first).start, end: monthRange(last).end };
    }
    case "custom": {
      const { start, end } = period;
      return start <= end ? { start, end } : { start: end, end: start };
    }
  }
}

/** مهر ۱۴۰۵, نوبت اول ۱۴۰۵-۱۴۰۶ or ۱ مهر ۱۴۰۵ تا ۱۰ مهر ۱۴۰۵ */
export function formatPeriodLabel(period: ReportCardPeriod): string {
  switch (period.kind) {
    case "month":
      return monthTitle(`${period.jy}-${period.jm}`);
    case "term": {
      const { term, startYear } = period;
      return `نوبت ${term === 1 ? "اول" : "دوم"} ${toPersianDigits(`${startYear}-${startYear + 1}`)}`;
    }
    case "custom": {
      const { start, end } = periodRange(period);
      return `${gregorianToShamsiDisplay(start)} تا ${gregorianToShamsiDisplay(end)}`;
    }
  }
}

/** Mehr to Khordad. */
export function schoolYearMonths(startYear: number): MonthChoice[] {
  return [7, 8, 9, 10, 11, 12, 1, 2, 3].map((jm) => {
    const jy = jm >= 7 ? startYear : startYear + 1;
    return { jy, jm, label: monthTitle(`${jy}-${jm}`) };
  });
}
