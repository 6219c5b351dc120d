import { CalendarDays, Repeat2, Trash2 } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { EmptyState } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useToday } from "@/shell/use-today";
import { formatDateShort, gregorianToShamsiDisplay } from "@/store/rules/dates";
import type { NamedMeeting } from "./use-parent-meetings";

interface MeetingHistoryListProps {
  meetings: readonly NamedMeeting[];
  isLoading: boolean;
  error: string | null;
  onDelete: (id: string) => void;
}

export function MeetingHistoryList({ meetings, isLoading, error, onDelete }: MeetingHistoryListProps) {
  const today = useToday();
  const [asked, setAsked] = useState<string>();
  if (isLoading) {
    return (
      <div className="grid gap-2">
        {[1, 2, 3].map((block) => (
          <div key={block} className="skeleton h-28" />
        ))}
      </div>
    );
  }
  if (error) {
    return <ErrorBanner>{error}</ErrorBanner>;
  }
  if (meetings.length === 0) {
    return (
      <EmptyState
        icon={CalendarDays}
        tone="grape"
        title="هنوز جلسه‌ای ثبت نشده"
        description="بعد از هر جلسه با اولیا، خلاصه‌اش را اینجا ثبت کن"
      />
    );
  }
  return (
    <>
      <ul className="grid gap-2">
        {meetings.map((meeting) => (
          <MeetingCard
            key={meeting.id}
            meeting={meeting}
            isOverdue={Boolean(meeting.followUp && meeting.followUpDate && meeting.followUpDate < today)}
            onDelete={() => setAsked(meeting.id)}
          />
        ))}
      </ul>
      <ResponsiveSheet open={asked !== undefined} onClose={() => setAsked(undefined)} title="حذف جلسه">
        <div className="grid gap-4">
          <p>این جلسه از تاریخچه حذف می‌شود. آیا مطمئنید؟</p>
          <div className="grid grid-cols-2 gap-2">
            <Button
              variant="destructive"
              onClick={() => {
                if (asked) onDelete(asked);
                setAsked(undefined);
              }}
            >
              حذف
            </Button>
            <Button variant="secondary" onClick={() => setAsked(undefined)}>
              انصراف
            </Button>
          </div>
        </div>
      </ResponsiveSheet>
    </>
  );
}

interface MeetingCardProps {
  meeting: NamedMeeting;
  isOverdue: boolean;
  onDelete: () => void;
}

function MeetingCard({ meeting, isOverdue, onDelete }: MeetingCardProps) {
  const { topic, outcome, date, followUp, followUpDate, studentNames } = meeting;
  return (
    <li className="card wrap-anywhere grid gap-2 p-4">
      <div className="flex items-start gap-2">
        <h3 className="flex-1 font-bold">{topic}</h3>
        <Button variant="ghost" size="icon" className="-m-2" aria-label="حذف جلسه" onClick={onDelete}>
          <Trash2 className="text-muted-foreground" />
        </Button>
      </div>
      {studentNames.length > 0 && (
        <p className="badge cat-ocean justify-self-start whitespace-normal rounded-md">
          {studentNames.join("، ")}
        </p>
      )}
      <p className="whitespace-pre-wrap">{outcome}</p>
      <footer className="flex flex-wrap items-center gap-x-4 gap-y-1.5 text-muted-foreground text-sm">
        <span className="flex items-center gap-1.5">
          <CalendarDays aria-hidden className="size-4" />
          {formatDateShort(date)}
        </span>
        {followUp && (
          <span
            className={cn(
              "flex items-center gap-1.5",
              isOverdue && "rounded-full bg-warning-tint px-2.5 py-0.5 text-warning-foreground",
            )}
          >
            <Repeat2 aria-hidden className="size-4" />
            {followUp}
            {followUpDate && ` — ${gregorianToShamsiDisplay(followUpDate)}`}
          </span>
        )}
      </footer>
    </li>
  );
}
