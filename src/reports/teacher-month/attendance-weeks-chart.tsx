import { toPersianDigits } from "@/store/rules/digits";
import { ChartDataTable } from "./chart-data-table";
import { weekName } from "./month-summary";
import type { TeacherMonthWeek } from "./teacher-month-report";

const TOP = 22;
const HEIGHT = 98;
const RIGHT = 294;
const WIDTH = 248;

/** The first week stands at the right. Where a week has no attendance the line has a gap. */
export function AttendanceWeeksChart({ weeks }: { weeks: readonly TeacherMonthWeek[] }) {
  const rated = weeks.flatMap(({ index, rate }) => (rate === null ? [] : { index, rate }));
  if (!rated.length) return <p>این ماه هنوز حضوری ثبت نشده است.</p>;

  const lowest = Math.min(...rated.map(({ rate }) => rate));
  const floor = Math.min(50, Math.max(0, 10 * Math.floor((lowest - 5) / 10)));
  const yOf = (rate: number) => TOP + HEIGHT * (1 - (rate - floor) / (100 - floor));
  const xOf = (index: number) => (weeks.length <= 1 ? 160 : RIGHT - (WIDTH * index) / (weeks.length - 1));
  const line = rated
    .map(({ index, rate }, place) => {
      const isNext = rated[place - 1]?.index === index - 1;
      return `${isNext ? "L" : "M"}${xOf(index).toFixed(1)} ${yOf(rate).toFixed(1)}`;
    })
    .join("");

  return (
    <>
      <svg aria-hidden viewBox="0 0 320 150" className="w-full fill-muted-foreground text-[11px]">
        {[floor, Math.round((floor + 100) / 2), 100].map((value) => (
          <g key={value}>
            <path d={`M36 ${yOf(value)}H312`} strokeDasharray="3 4" className="stroke-line" />
            <text x="4" y={yOf(value) + 4} direction="ltr">
              {toPersianDigits(value)}٪
            </text>
          </g>
        ))}
        <path d={line} strokeWidth="3" strokeLinecap="round" className="fill-none stroke-primary-ink" />
        {rated.map(({ index, rate }) => (
          <g key={index}>
            <circle
              cx={xOf(index)}
              cy={yOf(rate)}
              r="5"
              strokeWidth="2"
              className="fill-primary-ink stroke-card"
            />
            <text
              x={xOf(index)}
              y={yOf(rate) - 10}
              textAnchor="middle"
              className="fill-foreground font-bold text-[12px]"
            >
              {toPersianDigits(rate)}٪
            </text>
          </g>
        ))}
        {weeks.map(({ index }) => (
          <text key={index} x={xOf(index)} y="142" textAnchor="middle">
            {weekName(index)}
          </text>
        ))}
      </svg>
      <ChartDataTable
        caption="درصد حضور هر هفته‌ی ماه"
        heads={["هفته", "روزها", "درصد حضور", "غیبت"]}
        rows={weeks.map(({ index, label, rate, absent }) => [
          weekName(index),
          label,
          rate === null ? "ثبت نشده" : `${rate}٪`,
          absent,
        ])}
      />
    </>
  );
}
