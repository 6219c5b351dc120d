import { BottomSheetSelect } from "@/shell/controls/bottom-sheet-select";
import { labelClass } from "@/shell/controls/field";
import { RadioChipGroup } from "@/shell/controls/radio-chip-group";
import { SegmentTabs } from "@/shell/controls/segment-tabs";
import { getTodayString, toJalali } from "@/store/rules/dates";
import { ReportCardDateField } from "./report-card-date-field";
import { formatPeriodLabel, type ReportCardPeriod, schoolYearMonths } from "./report-card-period";

/** What stands in each tab, also in those that are closed. */
export interface PeriodChoice {
  kind: ReportCardPeriod["kind"];
  /** Year and number: "1405-7". */
  month: string;
  term: 1 | 2;
  start: string;
  end: string;
}

const TABS = [
  { id: "month", label: "ماه" },
  { id: "term", label: "نوبت" },
  { id: "custom", label: "دلخواه" },
] as const;

const TERMS = [
  { value: 1, label: "نوبت اول (مهر تا دی)" },
  { value: 2, label: "نوبت دوم (بهمن تا خرداد)" },
] as const;

export function choiceOfToday(): PeriodChoice {
  const today = getTodayString();
  const { jy, jm } = toJalali(today);
  return { kind: "month", month: `${jy}-${jm}`, term: jm >= 7 && jm <= 10 ? 1 : 2, start: today, end: today };
}

/** Out of the school year, as in summer, the month is its first one. */
export function periodOf(
  { kind, month, term, start, end }: PeriodChoice,
  startYear: number,
): ReportCardPeriod {
  if (kind === "term") return { kind, term, startYear };
  if (kind === "custom") return { kind, start, end };
  const { jy, jm } = schoolYearMonths(startYear).find((choice) => keyOf(choice) === month) ?? {
    jy: startYear,
    jm: 7,
  };
  return { kind, jy, jm };
}

function keyOf({ jy, jm }: { jy: number; jm: number }): string {
  return `${jy}-${jm}`;
}

interface PeriodFieldProps {
  choice: PeriodChoice;
  startYear: number;
  onChange: (choice: PeriodChoice) => void;
}

export function PeriodField({ choice, startYear, onChange }: PeriodFieldProps) {
  const period = periodOf(choice, startYear);
  const change = (fields: Partial<PeriodChoice>) => onChange({ ...choice, ...fields });
  return (
    <section className="grid gap-2">
      <h2 className={labelClass}>بازه</h2>
      <SegmentTabs
        label="بازه‌ی کارنامه"
        tabs={TABS}
        value={choice.kind}
        onChoose={(kind) => change({ kind })}
      />
      {period.kind === "month" && (
        <BottomSheetSelect
          title="کدام ماه؟"
          options={schoolYearMonths(startYear).map((month) => ({ value: keyOf(month), label: month.label }))}
          value={keyOf(period)}
          onChange={(month) => change({ month })}
        />
      )}
      {period.kind === "term" && (
        <RadioChipGroup
          label="کدام نوبت؟"
          options={TERMS}
          value={period.term}
          onChange={(term) => change({ term })}
        />
      )}
      {period.kind === "custom" && (
        <div className="grid grid-cols-[repeat(auto-fit,minmax(9.5em,1fr))] gap-2.5">
          <ReportCardDateField label="از" value={period.start} onChange={(start) => change({ start })} />
          <ReportCardDateField label="تا" value={period.end} onChange={(end) => change({ end })} />
        </div>
      )}
      <p className="text-muted-foreground text-sm">{formatPeriodLabel(period)}</p>
    </section>
  );
}
