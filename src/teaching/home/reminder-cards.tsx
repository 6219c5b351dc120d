import { monthHasData } from "@/reports/month-has-data";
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
      <MonthReportCard
        key={classroomId}
        classroomId={classroomId}
        today={today}
        monthHasData={monthHasData}
      />
      <NewYearCard today={today} />
    </>
  );
}
