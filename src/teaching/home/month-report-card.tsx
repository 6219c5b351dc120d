import { ChartColumn } from "lucide-react";
import { useEffect, useState } from "react";
import { whenIdle } from "@/platform/idle";
import { browserStorage } from "@/platform/storage";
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

/**
 * The browser keeps the answer, one month for each classroom: at the next start the card is there with the page, instead
 * of pushing it down under a thumb.
 */
function useKnownReport(classroomId: string, month: string, isAsked: boolean, ask: MonthHasData): boolean {
  const key = `dorvik-home-month-report:${classroomId}`;
  const [known, setKnown] = useState(() => browserStorage.read(key));
  const isKnown = known === month;
  useEffect(() => {
    if (!isAsked || isKnown) return;
    // It reads all that was recorded in the month.
    whenIdle(() => ask(classroomId, month)).then(
      (hasData) => {
        if (!hasData) return;
        browserStorage.write(key, month);
        setKnown(month);
      },
      () => undefined,
    );
  }, [key, classroomId, month, isAsked, isKnown, ask]);
  return isKnown;
}
