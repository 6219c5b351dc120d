import { LEVEL_MAP } from "@/shell/controls/performance-levels";
import { fittingSize } from "@/shell/print/fit-text";
import { toPersianDigits } from "@/store/rules/digits";
import { ChartDataTable } from "./chart-data-table";
import {
  barScale,
  isTaughtOrPlanned,
  PACING_LEVELS,
  PACING_STATUS_LABELS,
  pacingText,
  periodsText,
  progressFraction,
} from "./month-summary";
import type { TeacherMonthSubject } from "./teacher-month-report";

interface SubjectChartProps {
  subjects: readonly TeacherMonthSubject[];
}

const ROW = 30;
const BAR_END = 228;
const BAR = 180;
const SLIVER = 3;

/** Recorded periods, each over those of the timetable. */
export function PeriodsChart({ subjects }: SubjectChartProps) {
  const shown = subjects.filter(isTaughtOrPlanned);
  if (!shown.length) return <p>این ماه هنوز زنگی ثبت نشده و برنامه‌ی هفتگی هم خالی است.</p>;
  const scale = barScale(shown);
  return (
    <>
      <svg aria-hidden viewBox={`0 0 320 ${ROW * shown.length + 4}`} className="w-full text-[12px]">
        {shown.map((subject, row) => {
          const { fill = 0, track = 0 } = scale[row] ?? {};
          const recorded = subject.recorded ? Math.max(BAR * fill, SLIVER) : 0;
          const planned = BAR * track;
          const y = ROW * row + 6;
          const { subjectId, name, colorVar } = subject;
          return (
            <g key={subjectId}>
              <foreignObject x={BAR_END + 4} y={ROW * row - 1} width={318 - BAR_END - 4} height={ROW}>
                <div
                  className="flex h-full items-center leading-[1.35]"
                  style={{ fontSize: fittingSize(name, 12, { width: 86, height: ROW }) }}
                >
                  {toPersianDigits(name)}
                </div>
              </foreignObject>
              {planned > 0 && (
                <rect x={BAR_END - planned} y={y} width={planned} height="16" rx="8" className="fill-muted" />
              )}
              {recorded > 0 && (
                <rect
                  x={BAR_END - recorded}
                  y={y}
                  width={recorded}
                  height="16"
                  rx="8"
                  style={{ fill: colorVar }}
                />
              )}
              <text
                x={BAR_END - Math.max(planned, recorded) - 6}
                y={y + 12}
                className="fill-muted-foreground"
              >
                {periodsText(subject)}
              </text>
            </g>
          );
        })}
      </svg>
      <ChartDataTable
        caption="زنگ‌های ثبت‌شده در برابر برنامه، به درس"
        heads={["درس", "ثبت‌شده", "برنامه", "مبحث"]}
        rows={shown.map(({ name, recorded, planned, topics }) => [
          name,
          recorded,
          planned ?? "بی برنامه",
          topics,
        ])}
      />
    </>
  );
}

/** How far each subject is in its plan today. */
export function PacingChart({ subjects }: SubjectChartProps) {
  const paced = subjects.flatMap(({ subjectId, name, pacing }) =>
    pacing ? { subjectId, name, ...pacing } : [],
  );
  if (!paced.length) {
    return <p>هنوز هیچ درسی با بودجه‌بندی سنجیده نشده است؛ با ثبت تدریس، این بخش پر می‌شود.</p>;
  }
  return (
    <>
      <ul aria-hidden className="grid gap-3">
        {paced.map(({ subjectId, name, status, completed, target }) => {
          const { badgeClass, barClass } = LEVEL_MAP[PACING_LEVELS[status]];
          const fraction = progressFraction(completed, target);
          return (
            <li key={subjectId} className="grid gap-1.5">
              <div className="flex flex-wrap items-center gap-2">
                <span className="font-semibold">{toPersianDigits(name)}</span>
                <span className={`badge ${badgeClass}`}>{PACING_STATUS_LABELS[status]}</span>
                <span className="ms-auto text-muted-foreground text-sm">
                  {pacingText({ completed, target })} مبحث
                </span>
              </div>
              <div className="h-2.5 overflow-hidden rounded-full bg-muted">
                {fraction > 0 && (
                  <div
                    className={`h-full rounded-full ${barClass}`}
                    style={{ width: `${100 * fraction}%` }}
                  />
                )}
              </div>
            </li>
          );
        })}
      </ul>
      <ChartDataTable
        caption="وضعیت امروز بودجه‌بندی هر درس"
        heads={["درس", "وضعیت", "انجام‌شده", "هدف"]}
        rows={paced.map(({ name, status, completed, target }) => [
          name,
          PACING_STATUS_LABELS[status],
          completed,
          target,
        ])}
      />
    </>
  );
}
