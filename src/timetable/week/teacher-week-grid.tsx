import { Plus, TriangleAlert } from "lucide-react";
import { useLayoutEffect, useRef } from "react";
import { Button } from "@/shell/controls/button";
import { Notice } from "@/shell/controls/notice";
import { useMediaQuery } from "@/shell/controls/use-media-query";
import { useToday } from "@/shell/use-today";
import { getDayOfWeek, parseDateLocal } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { TOTAL_LESSONS } from "@/timetable/model/schedule-grids";
import type { TeacherWeek, TeacherWeekClass, TeacherWeekDay } from "@/timetable/model/teacher-week";
import { ColorMark } from "./color-mark";
import { DayName } from "./day-name";
import { type OpensEntry, TeacherWeekCell } from "./teacher-week-cell";

interface TeacherWeekGridProps extends OpensEntry {
  week: TeacherWeek;
  /** Brings today's lessons into view where the days stand one under the other. */
  startsAtToday: boolean;
  onAdd: (dayOfWeek: number, lessonOrder?: number) => void;
}

export function TeacherWeekGrid({ week, ...actions }: TeacherWeekGridProps) {
  const hasRoom = useMediaQuery("(min-width: 768px)");
  const today = getDayOfWeek(parseDateLocal(useToday())) + 1;
  const Days = hasRoom ? DayTable : DayCards;
  return (
    <>
      <ClassLegend classes={week.classes} />
      <div role="status" className="empty:absolute">
        {week.conflictCount > 0 && (
          <Notice tone="warning" icon={TriangleAlert}>
            {toPersianDigits(week.conflictCount)} تداخل: دو کلاس در یک روز و یک زنگ. اگر زنگ‌های دو مدرسه فرق
            دارد، درست است و ذخیره بسته نمی‌شود.
          </Notice>
        )}
      </div>
      {week.hasRotating && (
        <p className="px-1 text-muted-foreground text-xs">
          نام کم‌رنگ = جلسه‌ی هفته‌ی بعد؛ فرد و زوج هر کلاس از برنامه‌ی همان کلاس است
        </p>
      )}
      <Days days={week.days} today={today} lessons={week.lessonNumbers.length} {...actions} />
    </>
  );
}

function ClassLegend({ classes }: { classes: readonly TeacherWeekClass[] }) {
  return (
    <ul
      aria-label="کلاس‌ها"
      className="scrollbar-none -mx-(--gutter) flex gap-x-3.5 gap-y-1 overflow-x-auto whitespace-nowrap px-5 text-sm md:mx-0 md:flex-wrap md:px-1"
    >
      {classes.map(({ id, name, tone, schoolName }) => (
        <li key={id} className="inline-flex items-center gap-1.5">
          <ColorMark color={`var(--cat-${tone}-vivid)`} className="size-2.5 rounded-full" />
          {name}
          {schoolName && ` · ${schoolName}`}
        </li>
      ))}
    </ul>
  );
}

interface DaysProps extends Omit<TeacherWeekGridProps, "week"> {
  days: readonly TeacherWeekDay[];
  today: number;
  /** The last lesson that any classroom has. */
  lessons: number;
}

function DayCards({ days, today, startsAtToday, onAdd, onOpen }: DaysProps) {
  const todayCard = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    if (startsAtToday) todayCard.current?.scrollIntoView({ block: "nearest" });
  }, [startsAtToday]);
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] items-start gap-2 sm:grid-cols-[repeat(2,minmax(0,1fr))]">
      {days.map(({ dayOfWeek, dayName, cells }) => {
        const held = cells.filter((cell) => cell.entries.length > 0);
        return (
          <section
            key={dayOfWeek}
            ref={dayOfWeek === today ? todayCard : undefined}
            className="card py-2 ps-3.5 pe-1.5"
          >
            <header className="flex items-center justify-between">
              <DayName isToday={dayOfWeek === today}>{dayName}</DayName>
              <Button
                variant="ghost"
                size="xs"
                aria-label={`افزودن جلسه، ${dayName}`}
                onClick={() => onAdd(dayOfWeek)}
              >
                <Plus />
                جلسه
              </Button>
            </header>
            {held.length === 0 ? (
              <p className="text-faint-foreground text-sm">بدون جلسه</p>
            ) : (
              <ol className="rows [--rule-start:48px]">
                {held.map((cell) => (
                  <li key={cell.lessonOrder} className="grid grid-cols-[3rem_minmax(0,1fr)] py-0.5">
                    <span className="pt-2 text-muted-foreground text-xs">{lessonName(cell.lessonOrder)}</span>
                    <TeacherWeekCell cell={cell} onOpen={onOpen} />
                  </li>
                ))}
              </ol>
            )}
          </section>
        );
      })}
    </div>
  );
}

/** Room for five lessons, or for more where a class has them. */
function DayTable({ days, today, lessons, onAdd, onOpen }: DaysProps) {
  const columns = Array.from({ length: Math.max(lessons, TOTAL_LESSONS) }, (_, index) => index + 1);
  return (
    <table className="w-full table-fixed border-separate border-spacing-1.5">
      <thead>
        <tr className="text-muted-foreground text-xs">
          <th scope="col" className="w-21 text-start font-semibold">
            روز
          </th>
          {columns.map((lessonOrder) => (
            <th key={lessonOrder} scope="col" className="text-start font-semibold">
              {lessonName(lessonOrder)}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {days.map(({ dayOfWeek, dayName, cells }) => (
          <tr key={dayOfWeek} className="align-top">
            <th scope="row" className="pt-2 text-start">
              <DayName isToday={dayOfWeek === today}>{dayName}</DayName>
            </th>
            {columns.map((lessonOrder) => {
              const cell = cells[lessonOrder - 1];
              return (
                <td key={lessonOrder}>
                  {cell && cell.entries.length > 0 ? (
                    <TeacherWeekCell cell={cell} onOpen={onOpen} />
                  ) : (
                    <button
                      type="button"
                      aria-label={`افزودن جلسه، ${dayName} ${lessonName(lessonOrder)}`}
                      onClick={() => onAdd(dayOfWeek, lessonOrder)}
                      className="press grid min-h-13 w-full place-items-center rounded-[12px] border border-control-line border-dashed text-muted-foreground active:bg-muted"
                    >
                      <Plus size={16} />
                    </button>
                  )}
                </td>
              );
            })}
          </tr>
        ))}
      </tbody>
    </table>
  );
}

function lessonName(lessonOrder: number): string {
  return `زنگ ${toPersianDigits(lessonOrder)}`;
}
