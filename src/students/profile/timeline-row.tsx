import { Building2, Pencil, Trash2 } from "lucide-react";
import { cn } from "@/shell/controls/cn";
import { ListRow } from "@/shell/controls/list-row";
import { RowAction } from "@/shell/controls/row-action";
import { NOTE_TAG_TEXT } from "@/students/notes/note-school-tag";
import { AssessmentDetails } from "./assessment-details";
import { relativeDayLabel } from "./relative-day-label";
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
  const look = cn("ps-8", tone.row);
  const title = (
    <span className="relative">
      <span aria-hidden className={cn("absolute -start-4.5 top-[0.6em] size-2.25 rounded-full", tone.dot)} />
      {assessmentView?.heading ?? <span className={tone.title}>{event.title}</span>}
      {event.forPrincipal && <span className="badge badge-info ms-2">{NOTE_TAG_TEXT.badge}</span>}
    </span>
  );

  if (assessmentRef && assessmentView) {
    const canOpen = hasMore(event, assessmentView);
    return (
      <ListRow
        className={look}
        title={title}
        detail={day}
        end={
          <>
            {assessmentView.levelLabel && (
              <span className={cn("badge", assessmentView.levelClassName)}>{assessmentView.levelLabel}</span>
            )}
            {onEditAssessment && (
              <RowAction icon={Pencil} label="ویرایش نتیجه" onClick={() => onEditAssessment(assessmentRef)} />
            )}
            {onDelete && <RowAction icon={Trash2} tone="danger" label="حذف نتیجه" onClick={onDelete} />}
          </>
        }
        {...(canOpen && { isOpen, onClick: onToggle })}
      >
        {canOpen && (
          <AssessmentDetails
            note={detail}
            examTitle={assessmentView.subheading}
            expectations={assessmentView.details}
          />
        )}
      </ListRow>
    );
  }
  if (source === "attendance" || source === "meeting") {
    return (
      <ListRow
        className={look}
        title={title}
        detail={detail}
        end={<span className="text-muted-foreground text-xs">{day}</span>}
      />
    );
  }
  return (
    <ListRow
      className={look}
      title={title}
      detail={detail?.trim() ? `${day} · ${detail}` : day}
      end={
        <>
          {source === "note" && props.onToggleForPrincipal && (
            <RowAction
              icon={Building2}
              label={event.forPrincipal ? NOTE_TAG_TEXT.untag : NOTE_TAG_TEXT.tag}
              onClick={props.onToggleForPrincipal}
            />
          )}
          {onEditNote && (
            <RowAction
              icon={Pencil}
              label={source === "behavior" ? "ویرایش توضیح امتیاز" : "ویرایش یادداشت"}
              onClick={() => onEditNote(source === "behavior" ? "behavior" : "note")}
            />
          )}
          {onDelete && <RowAction icon={Trash2} tone="danger" label="حذف" onClick={onDelete} />}
        </>
      }
    />
  );
}

function hasMore({ detail }: TimelineEvent, { subheading, details }: AssessmentView): boolean {
  return Boolean(detail || subheading || details?.length);
}
