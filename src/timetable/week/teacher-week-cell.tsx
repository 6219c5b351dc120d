import { TriangleAlert } from "lucide-react";
import { cn } from "@/shell/controls/cn";
import type { TeacherWeekCell as Cell, TeacherWeekEntry } from "@/timetable/model/teacher-week";
import { ColorMark } from "./color-mark";

export interface OpensEntry {
  onOpen: (entry: TeacherWeekEntry) => void;
}

export function TeacherWeekCell({ cell, onOpen }: { cell: Cell } & OpensEntry) {
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] md:gap-1">
      {cell.conflict && <ConflictBadge />}
      {cell.entries.map((entry) => (
        <TeacherWeekEntryButton key={entry.scheduleId} entry={entry} onOpen={onOpen} />
      ))}
    </div>
  );
}

function ConflictBadge() {
  return (
    <span className="badge badge-warning mt-1.5 justify-self-start md:mt-0">
      <TriangleAlert size={14} />
      تداخل
    </span>
  );
}

function TeacherWeekEntryButton({ entry, onOpen }: { entry: TeacherWeekEntry } & OpensEntry) {
  const { thisWeek, nextWeek } = entry;
  const weekLabel = thisWeek && nextWeek ? undefined : thisWeek ? "این هفته" : "هفته‌ی بعد";
  return (
    <button
      type="button"
      onClick={() => onOpen(entry)}
      className={cn(
        "press flex min-h-13 w-full items-stretch gap-2 rounded-[12px] px-2 py-1.5 text-start text-sm leading-normal active:bg-muted md:inset-ring md:inset-ring-line",
        !thisWeek && "text-faint-foreground",
      )}
    >
      <ColorMark color={`var(--cat-${entry.tone}-vivid)`} className="my-1 h-auto" />
      <span className="wrap-anywhere grid min-w-0 flex-1">
        <span className={cn("text-xs", thisWeek && "font-bold")}>{entry.className}</span>
        <span>
          {entry.subjectName}
          {weekLabel && <span className="text-2xs text-muted-foreground"> ({weekLabel})</span>}
        </span>
      </span>
    </button>
  );
}
