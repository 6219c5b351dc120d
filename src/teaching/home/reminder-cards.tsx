import { monthHasData } from "@/reports/month-has-data";
import { isBuilt } from "@/shell/addresses";
import { MonthReportCard } from "./month-report-card";
import { NewYearCard } from "./new-year-card";

interface ReminderCardsProps {
  classroomId: string;
  today: string;
}

/** What the season brings. */
export function ReminderCards({ classroomId, today }: ReminderCardsProps) {
  return (
    <>
      {isBuilt("/new-year") && <NewYearCard today={today} />}
      <MonthReportCard classroomId={classroomId} today={today} monthHasData={monthHasData} />
    </>
  );
}
