import { cn } from "@/shell/controls/cn";
import { getPerformanceLabel, LEVEL_MAP, LEVELS } from "@/shell/controls/performance-levels";
import { toPersianDigits } from "@/store/rules/digits";
import { formatScoreStats, SCORE_BINS, scoreBinLabel } from "@/store/rules/scores";
import { ChartDataTable } from "./chart-data-table";
import { percentShares } from "./month-summary";
import type { LevelCounts, MonthScores } from "./teacher-month-report";

/** How the levels of questions and exams share the month. */
export function LevelsChart({ levels }: { levels: LevelCounts }) {
  const counts = LEVELS.map((level) => levels[level]);
  if (!counts.some(Boolean)) return <p>این ماه هنوز پرسش یا آزمونی ثبت نشده است.</p>;
  const shares = percentShares(counts);
  const rows = LEVELS.map((level, index) => ({
    level,
    label: getPerformanceLabel(level),
    count: levels[level],
    percent: `${shares[index]}٪`,
  }));
  return (
    <>
      <div aria-hidden className="grid gap-3">
        <div className="flex h-4.5 overflow-hidden rounded-full bg-muted">
          {rows.map(
            ({ level, count }) =>
              count > 0 && (
                <div
                  key={level}
                  className={cn("border-card not-first:border-s-2", LEVEL_MAP[level].barClass)}
                  style={{ flex: count }}
                />
              ),
          )}
        </div>
        <ul className="grid grid-cols-[auto_auto] gap-x-4 gap-y-1.5 text-xs">
          {rows.map(({ level, label, count, percent }) => (
            <li key={level} className="flex flex-wrap items-center gap-x-2">
              <span className={cn("size-2.5 flex-none rounded-full", LEVEL_MAP[level].barClass)} />
              <span>{label}</span>
              <span className="ms-auto text-muted-foreground">
                {toPersianDigits(`${count} (${percent})`)}
              </span>
            </li>
          ))}
        </ul>
      </div>
      <ChartDataTable
        caption="پخش سطح‌های ارزیابی (پرسش کلاسی و آزمون)"
        heads={["سطح", "شمار", "درصد"]}
        rows={rows.map(({ label, count, percent }) => [label, count, percent])}
      />
    </>
  );
}

const BAR_END = 224;
const BAR = 192;
const SLIVER = 3;

/** How many scores lie in each part of the scale. */
export function ScoresChart({ scores: { stats, histogram, unscored } }: { scores: MonthScores }) {
  const largest = Math.max(1, ...histogram);
  const bins = SCORE_BINS.map(({ level }, index) => ({
    level,
    label: scoreBinLabel(index),
    count: histogram[index] ?? 0,
  }));
  return (
    <>
      <p className="font-semibold">{formatScoreStats(stats)}</p>
      <svg aria-hidden viewBox="0 0 320 160" className="w-full text-[12px]">
        {bins.map(({ level, label, count }, index) => {
          const y = 26 * index + 5;
          const width = Math.max(SLIVER, (BAR * count) / largest);
          return (
            <g key={label}>
              <text x="318" y={y + 11} className="fill-foreground">
                {label}
              </text>
              <rect x={BAR_END - BAR} y={y} width={BAR} height="14" rx="7" className="fill-muted" />
              {count > 0 && (
                <rect
                  x={BAR_END - width}
                  y={y}
                  width={width}
                  height="14"
                  rx="7"
                  className={LEVEL_FILLS[level]}
                />
              )}
              <text x="26" y={y + 11} className="fill-muted-foreground">
                {toPersianDigits(count)}
              </text>
            </g>
          );
        })}
      </svg>
      {unscored > 0 && (
        <p className="text-muted-foreground text-sm">
          {toPersianDigits(unscored)} ارزیابی این ماه پیش از نمره‌ای شدن ثبت شده و نمره ندارد؛ در میانگین نیست.
        </p>
      )}
      <ChartDataTable
        caption="هیستوگرام نمره‌های ماه (پرسش کلاسی و آزمون)"
        heads={["بازه‌ی نمره", "شمار", "سطح"]}
        rows={bins.map(({ level, label, count }) => [label, count, getPerformanceLabel(level)])}
      />
    </>
  );
}

const LEVEL_FILLS = {
  veryGood: "fill-success",
  good: "fill-info",
  acceptable: "fill-warning-mark",
  needsEffort: "fill-destructive",
};
