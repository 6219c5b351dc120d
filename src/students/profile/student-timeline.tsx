import { History } from "lucide-react";
import { useEffect, useMemo, useState } from "react";
import { Button } from "@/shell/controls/button";
import { EmptyState } from "@/shell/controls/empty-state";
import { ActionError } from "@/shell/controls/field";
import { SectionHeading } from "@/shell/controls/section-heading";
import { useChipStrip } from "@/shell/controls/snap-strip";
import { toPersianDigits } from "@/store/rules/digits";
import { DeleteRecordSheet, type RecordToDelete } from "./delete-record-sheet";
import { useStudentNotes } from "./profile-writes";
import {
  type AssessmentRef,
  TIMELINE_FILTERS,
  type TimelineEvent,
  type TimelineFilter,
} from "./timeline-events";
import { TimelineRow } from "./timeline-row";

const PAGE_SIZE = 40;

interface StudentTimelineProps {
  studentId: string;
  events: readonly TimelineEvent[];
  today: string;
  filter: TimelineFilter;
  onFilterChange: (filter: TimelineFilter) => void;
  onEditNote: (noteId: string, text: string, kind: "behavior" | "note") => void;
  onEditAssessment: (ref: AssessmentRef) => void;
  /** General notes can be marked for the principal. */
  canTag: boolean;
}

/** Everything that was recorded about a student, the newest first. */
export function StudentTimeline(props: StudentTimelineProps) {
  const { events, filter, onFilterChange } = props;
  return (
    <section className="grid gap-2">
      <SectionHeading
        end={
          events.length > 0 && (
            <span className="text-muted-foreground text-xs">{toPersianDigits(events.length)} رویداد</span>
          )
        }
      >
        رویدادهای اخیر
      </SectionHeading>
      {events.length === 0 ? (
        <div className="card">
          <EmptyState
            icon={History}
            title="هنوز هیچ رکوردی برای این دانش‌آموز ثبت نشده"
            description="با «امتیاز مثبت» یا «یادداشت» شروع کن"
          />
        </div>
      ) : (
        <>
          <FilterChips events={events} filter={filter} onFilterChange={onFilterChange} />
          <EventList key={filter} {...props} />
        </>
      )}
    </section>
  );
}

function FilterChips({
  events,
  filter,
  onFilterChange,
}: Pick<StudentTimelineProps, "events" | "filter" | "onFilterChange">) {
  const { stripRef, centerChip } = useChipStrip();
  const sources = useMemo(() => new Set<TimelineFilter>(events.map(({ source }) => source)), [events]);
  // The filter may come from elsewhere on the page while its chip lies outside the strip.
  useEffect(() => centerChip(filter), [centerChip, filter]);
  return (
    <div ref={stripRef} className="chip-row -mx-(--gutter) px-(--gutter) py-1 lg:-mx-1 lg:flex-wrap lg:px-1">
      {TIMELINE_FILTERS.filter(({ value }) => value === "all" || sources.has(value)).map(
        ({ value, label }) => (
          <button
            key={value}
            type="button"
            data-strip-chip={value}
            aria-pressed={value === filter}
            onClick={() => onFilterChange(value)}
            className="chip press touch-area flex-none"
          >
            {label}
          </button>
        ),
      )}
    </div>
  );
}

function EventList(props: StudentTimelineProps) {
  const { studentId, events, today, filter, onEditNote, onEditAssessment, canTag } = props;
  const [limit, setLimit] = useState(PAGE_SIZE);
  const [openId, setOpenId] = useState<string>();
  const [deleting, setDeleting] = useState<RecordToDelete>();
  const { setForPrincipal, error } = useStudentNotes(studentId);
  const filtered = useMemo(
    () => (filter === "all" ? events : events.filter(({ source }) => source === filter)),
    [events, filter],
  );

  if (filtered.length === 0) {
    return <p className="card p-4 text-muted-foreground text-sm">از این نوع رکوردی ثبت نشده</p>;
  }
  return (
    <>
      {error && <ActionError>{error}</ActionError>}
      <ul className="card rows [--rule-start:32px]">
        {filtered.slice(0, limit).map((event) => (
          <TimelineRow
            key={event.id}
            event={event}
            today={today}
            isOpen={event.id === openId}
            onToggle={() => setOpenId(event.id === openId ? undefined : event.id)}
            onEditNote={(kind) => onEditNote(rowIdOf(event), event.detail ?? "", kind)}
            onEditAssessment={onEditAssessment}
            onDelete={() =>
              setDeleting({ kind: "note", id: rowIdOf(event), name: event.title, ...event.assessmentRef })
            }
            onToggleForPrincipal={
              canTag ? () => void setForPrincipal(rowIdOf(event), !event.forPrincipal) : undefined
            }
          />
        ))}
      </ul>
      {filtered.length > limit && (
        <Button variant="secondary" onClick={() => setLimit(limit + PAGE_SIZE)}>
          نمایش بیشتر
        </Button>
      )}
      <DeleteRecordSheet studentId={studentId} record={deleting} onClose={() => setDeleting(undefined)} />
    </>
  );
}

function rowIdOf({ id }: TimelineEvent): string {
  return id.slice(id.indexOf(":") + 1);
}
