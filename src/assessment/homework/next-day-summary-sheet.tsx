import { ClipboardList } from "lucide-react";
import { getActiveClassroom } from "@/shell/classroom/active-classroom";
import { Button } from "@/shell/controls/button";
import { EmptyState } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useLiveQuery } from "@/shell/use-live-query";
import { getNextSchoolDaySubjects, summaryDayLabel } from "../homework-due-dates";
import { homeworkService } from "../homework-service";
import { readSchoolDays } from "../use-preferred-homework-due-date";
import { useHomeworkDeletions } from "./homework-deletions";
import { summaryText } from "./homework-texts";
import { ShareTextPanel } from "./share-text-panel";

interface NextDaySummarySheetProps {
  open: boolean;
  today: string;
  onClose: () => void;
  onCreate: () => void;
}

/** Today's homework for the subjects of the next school day, as one message to the parents. */
export function NextDaySummarySheet({ open, today, onClose, onCreate }: NextDaySummarySheetProps) {
  const { data, error } = useLiveQuery(readSummary, [open ? today : undefined], {
    errorMessage: "خطا در بارگذاری تکالیف",
  });
  const deletions = useHomeworkDeletions();
  const dayLabel = summaryDayLabel(data?.date, today);
  const items = data?.items.filter(({ id }) => !deletions[id]) ?? [];

  return (
    <ResponsiveSheet
      open={open}
      onClose={onClose}
      title={`جمع‌بندی تکالیف ${dayLabel}`}
      bodyClassName="grid gap-3"
    >
      {error && <ErrorBanner>{error}</ErrorBanner>}
      {!error && !data && <p className="text-muted-foreground">در حال بارگذاری...</p>}
      {data && items.length === 0 && (
        <EmptyState
          icon={ClipboardList}
          title={`برای درس‌های ${dayLabel} تکلیفی ثبت نشده`}
          description="می‌توانی تکلیف جدید ثبت کنی"
        >
          <Button className="mt-3" onClick={onCreate}>
            + ثبت تکلیف جدید
          </Button>
        </EmptyState>
      )}
      {items.length > 0 && <ShareTextPanel text={summaryText(dayLabel, items)} copyLabel="کپی برای ارسال" />}
    </ResponsiveSheet>
  );
}

async function readSummary(today: string | undefined) {
  const classroom = today && (await getActiveClassroom());
  if (!classroom) return undefined;
  const [homework, schoolDays] = await Promise.all([
    homeworkService.getHomeworkWithSubjects(classroom.id),
    readSchoolDays(classroom, today),
  ]);
  const next = getNextSchoolDaySubjects(schoolDays);
  const isForNextDay = (subjectId: string) => next?.subjectIds.includes(subjectId);
  return {
    date: next?.date,
    items: homework.filter((row) => row.dateAssigned === today && isForNextDay(row.subjectId)),
  };
}
