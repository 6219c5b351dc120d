import { Pencil, Trash2 } from "lucide-react";
import { memo, type Ref } from "react";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { RowAction } from "@/shell/controls/row-action";
import { subjectColorVar } from "@/shell/controls/subject-colors";
import { takeLostFocus } from "@/shell/controls/take-lost-focus";
import { TickBox } from "@/shell/controls/tick-box";
import { useFocusBack } from "@/shell/controls/use-focus-back";
import { useLongPress } from "@/shell/controls/use-long-press";
import { formatDateShort } from "@/store/rules/dates";
import type { HomeworkWithSubject } from "../homework-service";
import { deleteHomeworkSoon, takeBackDeletion, useHomeworkDeletions } from "./homework-deletions";
import { HomeworkLevelBadge } from "./homework-level-badge";
import { isOverdue } from "./use-homework-list";

interface HomeworkCardProps {
  homework: HomeworkWithSubject;
  today: string;
  isSelecting: boolean;
  isSelected: boolean;
  onStartSelection: (id: string) => void;
  onToggle: (id: string) => void;
  onEdit: (homework: HomeworkWithSubject) => void;
}

export const HomeworkCard = memo(function HomeworkCard(props: HomeworkCardProps) {
  const { id, subjectColor } = props.homework;
  const deletion = useHomeworkDeletions((deletions) => deletions[id]);
  const deleteButton = useFocusBack(deletion !== undefined);
  if (deletion) {
    return (
      <li className="card flex min-h-16 items-center justify-between gap-3 py-2 ps-4 pe-2">
        <span
          role="status"
          className={deletion === "refused" ? "text-destructive-foreground" : "text-muted-foreground"}
        >
          {deletion === "refused" ? "خطا در حذف تکالیف" : "تکلیف حذف شد"}
        </span>
        <Button ref={takeLostFocus} variant="quiet" size="sm" onClick={() => takeBackDeletion(id)}>
          بازگشت
        </Button>
      </li>
    );
  }
  return (
    <li className="card relative grid overflow-clip">
      <span
        aria-hidden
        className="absolute inset-y-0 start-0 w-1.25"
        style={{ backgroundColor: subjectColorVar(subjectColor) }}
      />
      {props.isSelecting ? (
        <SelectableCard {...props} />
      ) : (
        <PlainCard {...props} deleteButton={deleteButton} />
      )}
    </li>
  );
});

interface PlainCardProps extends HomeworkCardProps {
  deleteButton: Ref<HTMLButtonElement>;
}

function PlainCard({ homework, today, onStartSelection, onEdit, deleteButton }: PlainCardProps) {
  const { id, title } = homework;
  const { isPressed, handlers } = useLongPress(() => onStartSelection(id));
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a short way for fingers; every homework also has its buttons.
    <div
      className={cn(
        "pointer-coarse:select-none py-2 ps-5 pe-4 [-webkit-touch-callout:none]",
        isPressed && "bg-muted",
      )}
      onContextMenu={(event) => event.preventDefault()}
      onDragStart={(event) => event.preventDefault()}
      {...handlers}
    >
      <div className="flex items-center">
        <SubjectName homework={homework} />
        <RowAction icon={Pencil} label={`ویرایش تکلیف ${title}`} onClick={() => onEdit(homework)} />
        <RowAction
          ref={deleteButton}
          icon={Trash2}
          label={`حذف تکلیف ${title}`}
          tone="danger"
          onClick={() => deleteHomeworkSoon(id)}
        />
      </div>
      <Words homework={homework} today={today} />
    </div>
  );
}

function SelectableCard({ homework, today, isSelected, onToggle }: HomeworkCardProps) {
  const { id, title, subjectName } = homework;
  return (
    // biome-ignore lint/a11y/useSemanticElements: the whole card is the box.
    <button
      type="button"
      role="checkbox"
      aria-checked={isSelected}
      aria-label={`انتخاب تکلیف ${title} از ${subjectName}`}
      onClick={() => onToggle(id)}
      className={cn(
        "select-none py-2 ps-5 pe-4 text-start focus-visible:-outline-offset-3",
        isSelected ? "bg-accent" : "active:bg-muted",
      )}
    >
      <span className="flex min-h-11 items-center">
        <SubjectName homework={homework} />
        <TickBox isTicked={isSelected} />
      </span>
      <Words homework={homework} today={today} />
    </button>
  );
}

function SubjectName({ homework }: { homework: HomeworkWithSubject }) {
  return (
    <span className="min-w-0 flex-1 font-semibold text-muted-foreground text-sm">{homework.subjectName}</span>
  );
}

function Words({ homework, today }: { homework: HomeworkWithSubject; today: string }) {
  const { title, description, dateAssigned, dueDate, difficultyLevel, generatedByAI } = homework;
  const isLate = isOverdue(homework, today);
  return (
    <span className="grid gap-2 pb-1.5">
      <span className="wrap-anywhere whitespace-pre-line font-medium">{title}</span>
      {description && (
        <span className="wrap-anywhere line-clamp-2 text-muted-foreground text-sm">{description}</span>
      )}
      <span className="flex flex-wrap items-center gap-1.5 text-muted-foreground text-xs">
        <span className="me-1">ثبت: {formatDateShort(dateAssigned)}</span>
        {dueDate && (
          <span className={cn("badge", isLate ? "badge-destructive" : "badge-warning")}>
            تحویل: {formatDateShort(dueDate)}
            {isLate && " (گذشته)"}
          </span>
        )}
        {difficultyLevel && <HomeworkLevelBadge level={difficultyLevel} />}
        {generatedByAI && <span className="badge">AI</span>}
      </span>
    </span>
  );
}
