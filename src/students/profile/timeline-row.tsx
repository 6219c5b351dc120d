import { Building2, Pencil, Trash2 } from "lucide-react";
import { cn } from "@/shell/controls/cn";
import { NOTE_TAG_TEXT } from "@/students/notes/note-school-tag";
import { AssessmentDetails } from "./assessment-details";
import { relativeDayLabel } from "./relative-day-label";
import { RowActionButton } from "./row-action-button";
import { RowHeading } from "./row-heading";
import type { AssessmentRef, AssessmentView, TimelineEvent, TimelineTone } from "./timeline-events";

const TONES: Record<TimelineTone, { row: string; dot: string; title: string }> = {
  positive: { row: "bg-success-tint/30", dot: "bg-success", title: "text-success-foreground" },
  negative: { row: "bg-destructive-tint/30", dot: "bg-destructive", title: "text-destructive-foreground" },
  warning: { row: "bg-warning-tint/30", dot: "bg-warning-mark", title: "text-warning-foreground" },
  neutral: { row: "", dot: "bg-control-line", title: "" },
};

interface TimelineRowProps {
  event: TimelineEvent;
  today: string;
  isOpen: boolean;
  onToggle: () => void;
  /** An action that isn't given has no button. */
  onEditNote?: (kind: "behavior" | "note") => void;
  onEditAssessment?: (ref: AssessmentRef) => void;
  onDelete?: () => void;
  onToggleForPrincipal?: () => void;
}

export function TimelineRow(props: TimelineRowProps) {
  const { event, today, isOpen, onToggle, onEditNote, onEditAssessment, onDelete } = props;
  const { source, detail, assessmentRef, assessmentView } = event;
  const tone = TONES[event.tone];
  const day = relativeDayLabel(event.date, today);
  const title = (
    <>
      <span aria-hidden className={cn("absolute -start-4.5 top-[0.6em] size-2.25 rounded-full", tone.dot)} />
      {assessmentView?.heading ?? <span className={tone.title}>{event.title}</span>}
      {event.forPrincipal && <span className="badge badge-info ms-2">{NOTE_TAG_TEXT.badge}</span>}
    </>
  );

  return (
    <li className={cn("py-2 ps-8 pe-1.5", tone.row)}>
      <div className="flex min-h-12 items-center">
        {(source === "behavior" || source === "note") && (
          <>
            <RowHeading title={title}>{detail?.trim() ? `${day} · ${detail}` : day}</RowHeading>
            {source === "note" && props.onToggleForPrincipal && (
              <RowActionButton
                icon={Building2}
                label={event.forPrincipal ? NOTE_TAG_TEXT.untag : NOTE_TAG_TEXT.tag}
                onClick={props.onToggleForPrincipal}
              />
            )}
            {onEditNote && (
              <RowActionButton
                icon={Pencil}
                label={source === "behavior" ? "ویرایش توضیح امتیاز" : "ویرایش یادداشت"}
                onClick={() => onEditNote(source)}
              />
            )}
            {onDelete && <RowActionButton icon={Trash2} tone="danger" label="حذف" onClick={onDelete} />}
          </>
        )}
        {(source === "attendance" || source === "meeting") && (
          <>
            <RowHeading title={title}>{detail}</RowHeading>
            <span className="flex-none px-2.5 text-muted-foreground text-xs">{day}</span>
          </>
        )}
        {assessmentRef && assessmentView && (
          <>
            <RowHeading
              title={title}
              isOpen={isOpen}
              onToggle={hasMore(event, assessmentView) ? onToggle : undefined}
            >
              {day}
            </RowHeading>
            <span className={cn("badge ms-2 me-1 bg-muted", assessmentView.levelClassName)}>
              {assessmentView.levelLabel}
            </span>
            {onEditAssessment && (
              <RowActionButton
                icon={Pencil}
                label="ویرایش نتیجه"
                onClick={() => onEditAssessment(assessmentRef)}
              />
            )}
            {onDelete && <RowActionButton icon={Trash2} tone="danger" label="حذف نتیجه" onClick={onDelete} />}
          </>
        )}
      </div>
      {isOpen && assessmentView && (
        <AssessmentDetails
          note={detail}
          examTitle={assessmentView.subheading}
          expectations={assessmentView.details}
        />
      )}
    </li>
  );
}

function hasMore({ detail }: TimelineEvent, { subheading, details }: AssessmentView): boolean {
  return Boolean(detail || subheading || details?.length);
}
