import { ChartColumn } from "lucide-react";
import { useEffect, useState } from "react";
import { whenIdle } from "@/platform/idle";
import { linkTo } from "@/shell/addresses";
import { toJalali } from "@/store/rules/dates";
import { monthName, monthOf, PREVIOUS_MONTH_UNTIL_DAY, shiftMonth } from "@/store/rules/jalali-months";
import { ReminderCard } from "./reminder-card";

const CLOSING_FROM_DAY = 25;

type MonthHasData = (classroomId: string, month: string) => Promise<boolean>;

interface MonthReportCardProps {
  classroomId: string;
  today: string;
  monthHasData: MonthHasData;
}

/** In the last days of a month it leads to that month's report, in the first days of the next still to the same. */
export function MonthReportCard({ classroomId, today, monthHasData }: MonthReportCardProps) {
  const { jd } = toJalali(today);
  const isOver = jd <= PREVIOUS_MONTH_UNTIL_DAY;
  const month = isOver ? shiftMonth(monthOf(today), -1) : monthOf(today);
  const hasReport = useKnownReport(classroomId, month, isOver, monthHasData);
  if (isOver ? !hasReport : jd < CLOSING_FROM_DAY) return null;
  return (
    <ReminderCard
      storageKey={`dorvik-tm1-home-dismissed:${month}`}
      icon={ChartColumn}
      href={linkTo("/reports/teacher-month", { month })}
      title={isOver ? `گزارش ${monthName(month)} تو آماده است` : `${monthName(month)} رو به پایان است`}
      detail="جمع‌بندی ماه، نمودارها و پیشنهاد برای ماه بعد"
    />
  );
}

/** Months known to have a report: asked for once, so that the card is there at once on the way back to the page. */
const reported = new Set<string>();

function useKnownReport(classroomId: string, month: string, isAsked: boolean, ask: MonthHasData): boolean {
  const key = `${classroomId} ${month}`;
  const [, setKnown] = useState(reported.size);
  useEffect(() => {
    if (!isAsked || reported.has(key)) return;
    // It reads all that was recorded in the month.
    whenIdle(() => ask(classroomId, month)).then(
      (hasData) => {
        if (hasData) setKnown(reported.add(key).size);
      },
      () => undefined,
    );
  }, [key, classroomId, month, isAsked, ask]);
  return reported.has(key);
}
