import { Archive, Check, ChevronDown, GraduationCap } from "lucide-react";
import { type ReactNode, useId, useState } from "react";
import { cn } from "@/shell/controls/cn";
import type { Classroom } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { isArchivedClassroom, partitionClassrooms } from "./active-classroom";
import { ClassroomSchoolBadge } from "./classroom-school-badge";

interface ClassroomGroupedListProps {
  classrooms: readonly Classroom[];
  activeId: string | undefined;
  disabled: boolean;
  /** Without it the rows are no buttons. */
  onSelect?: (classroom: Classroom) => void;
  /** What stands under the row of an archived classroom. */
  archivedAction?: (classroom: Classroom) => ReactNode;
}

/** The current classrooms, then those of earlier years, folded away unless the active one is among them. */
export function ClassroomGroupedList({ classrooms, archivedAction, ...rowProps }: ClassroomGroupedListProps) {
  const { current, archived } = partitionClassrooms(classrooms);
  const [isOpen, setOpen] = useState(() => archived.some(({ id }) => id === rowProps.activeId));
  const archivedList = useId();
  return (
    <div className="grid grid-cols-1 gap-1">
      <ul className="grid grid-cols-1 gap-1">
        {current.map((classroom) => (
          <li key={classroom.id}>
            <ClassroomRow classroom={classroom} {...rowProps} />
          </li>
        ))}
      </ul>
      {archived.length > 0 && (
        <button
          type="button"
          aria-expanded={isOpen}
          aria-controls={archivedList}
          className="flex min-h-12 w-full items-center justify-between gap-3 rounded-md px-3 py-1 font-semibold text-muted-foreground text-sm active:bg-muted"
          onClick={() => setOpen(!isOpen)}
        >
          سال‌های قبل ({toPersianDigits(archived.length)})
          <ChevronDown aria-hidden className="fold-chevron" />
        </button>
      )}
      <ul id={archivedList} hidden={!isOpen} className={cn(isOpen && "grid grid-cols-1 gap-1")}>
        {isOpen &&
          archived.map((classroom) => (
            <li key={classroom.id} className="grid grid-cols-1 gap-1">
              <ClassroomRow classroom={classroom} {...rowProps} />
              {archivedAction?.(classroom)}
            </li>
          ))}
      </ul>
    </div>
  );
}

interface ClassroomRowProps extends Pick<ClassroomGroupedListProps, "activeId" | "disabled" | "onSelect"> {
  classroom: Classroom;
}

function ClassroomRow({ classroom, activeId, disabled, onSelect }: ClassroomRowProps) {
  const isActive = classroom.id === activeId;
  const isArchived = isArchivedClassroom(classroom);
  const Icon = isArchived ? Archive : GraduationCap;
  const content = (
    <>
      <span className={cn("avatar-chip", isActive ? "bg-highlight text-highlight-foreground" : "bg-muted")}>
        <Icon aria-hidden />
      </span>
      <span className="grid min-w-0 flex-1 grid-cols-1 justify-items-start">
        <span className="wrap-anywhere font-semibold leading-relaxed">{classroom.name}</span>
        <span className={cn("text-xs", !isActive && "text-muted-foreground")}>
          پایه {toPersianDigits(classroom.grade)} — {classroom.academicYear}
          {isArchived && " · بایگانی، فقط‌خواندنی"}
        </span>
        <ClassroomSchoolBadge classroom={classroom} />
      </span>
      {isActive && <Check aria-hidden className="text-primary-ink" />}
    </>
  );
  const look = cn(
    "flex min-h-15 w-full items-center gap-3 rounded-md px-3 py-2 text-start",
    isActive && "bg-accent text-accent-foreground",
  );
  if (!onSelect) {
    return (
      <div aria-current={isActive || undefined} className={look}>
        {content}
      </div>
    );
  }
  return (
    <button
      type="button"
      aria-current={isActive || undefined}
      aria-disabled={disabled}
      className={cn(look, !isActive && "active:bg-muted")}
      onClick={() => !disabled && onSelect(classroom)}
    >
      {content}
    </button>
  );
}
