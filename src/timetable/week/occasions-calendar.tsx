import { useMemo, useState } from "react";
import { cn } from "@/shell/controls/cn";
import { MonthBar, WeekdayInitials } from "@/shell/controls/month-bar";
import { useToday } from "@/shell/use-today";
import { getDayOfWeek, gregorianToShamsiDisplay, parseDateLocal, toJalali } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { monthDates, monthOf } from "@/store/rules/jalali-months";
import { calendarService } from "@/store/rules/school-calendar";

const FRIDAY = 6;

/** One Jalali month with the official days off and the occasions of the school year. */
export function OccasionsCalendar() {
  const today = useToday();
  const [month, setMonth] = useState(() => monthOf(today));
  const [selected, setSelected] = useState(today);
  return (
    <>
      <MonthBar month={month} onTurn={setMonth} />
      <WeekdayInitials />
      <DayGrid month={month} today={today} selected={selected} onSelect={setSelected} />
      <DayDetails date={selected} isToday={selected === today} />
      <Legend />
    </>
  );
}

interface DayGridProps {
  month: string;
  today: string;
  selected: string;
  onSelect: (date: string) => void;
}

function DayGrid({ month, today, selected, onSelect }: DayGridProps) {
  const days = useMemo(() => monthDates(month).map(dayOf), [month]);
  return (
    <div className="grid grid-cols-7 gap-0.5">
      {days.map(({ date, number, weekday, holiday, occasions }) => (
        <button
          key={date}
          type="button"
          title={holiday ?? (occasions.join("، ") || undefined)}
          aria-label={nameOf(number, holiday, occasions)}
          aria-pressed={date === selected}
          aria-current={date === today ? "date" : undefined}
          onClick={() => onSelect(date)}
          style={number === 1 ? { gridColumnStart: weekday + 1 } : undefined}
          className={cn(
            "press relative grid aspect-square min-h-10 min-w-0 place-items-center rounded-[12px] font-medium text-sm",
            holiday
              ? "bg-destructive-tint font-bold text-destructive-foreground"
              : ["active:bg-muted", weekday === FRIDAY && "text-destructive-foreground"],
            date === selected
              ? "font-bold inset-ring-2 inset-ring-foreground"
              : date === today && "inset-ring-2 inset-ring-primary-ink",
          )}
        >
          {toPersianDigits(number)}
          {(holiday || occasions.length > 0) && (
            <Dot
              className={cn(
                "absolute bottom-1 left-[calc(50%-2.5px)] size-1.25",
                holiday ? "bg-destructive" : "bg-warning-mark",
              )}
            />
          )}
        </button>
      ))}
    </div>
  );
}

function DayDetails({ date, isToday }: { date: string; isToday: boolean }) {
  const holiday = calendarService.getHolidayLabel(date);
  const occasions = useMemo(() => occasionsOn(date), [date]);
  return (
    <div aria-live="polite" className="mt-2.5 rounded-md bg-muted px-3.5 py-2.5 text-sm">
      <p className="font-bold">
        {gregorianToShamsiDisplay(date)}
        {isToday && " — امروز"}
      </p>
      {holiday && <p className="text-destructive-foreground">تعطیل رسمی: {holiday}</p>}
      {occasions.length > 0 && (
        <ul>
          {occasions.map((occasion) => (
            <li key={occasion} className="flex items-baseline gap-2">
              <Dot className="size-2 bg-warning-mark" />
              {occasion}
            </li>
          ))}
        </ul>
      )}
      {!holiday && occasions.length === 0 && (
        <p className="text-muted-foreground">
          {calendarService.isCovered(date) ? "مناسبتی ثبت نشده." : "برای این تاریخ داده‌ی تقویم موجود نیست."}
        </p>
      )}
    </div>
  );
}

function Legend() {
  const signs = [
    ["تعطیل رسمی", "bg-destructive"],
    ["مناسبت", "bg-warning-mark"],
    ["امروز", "inset-ring-2 inset-ring-primary-ink"],
    ["انتخاب‌شده", "inset-ring-2 inset-ring-foreground"],
  ];
  return (
    <ul className="mt-2.5 flex flex-wrap gap-x-3.5 gap-y-1 text-muted-foreground text-xs">
      {signs.map(([meaning, look]) => (
        <li key={meaning} className="inline-flex items-center gap-1.5">
          <Dot className={cn("size-2.25", look)} />
          {meaning}
        </li>
      ))}
    </ul>
  );
}

function Dot({ className }: { className: string }) {
  return <span aria-hidden className={cn("flex-none rounded-full", className)} />;
}

function dayOf(date: string) {
  return {
    date,
    number: toJalali(date).jd,
    weekday: getDayOfWeek(parseDateLocal(date)),
    holiday: calendarService.getHolidayLabel(date),
    occasions: occasionsOn(date),
  };
}

function occasionsOn(date: string): string[] {
  const occasions = calendarService.getNotableOccasions(date).filter(({ isHoliday }) => !isHoliday);
  return [...new Set(occasions.map(({ label }) => label))];
}

function nameOf(number: number, holiday: string | null, occasions: readonly string[]): string {
  const day = `روز ${toPersianDigits(number)}`;
  if (holiday) return `${day} — تعطیل: ${holiday}`;
  return occasions.length ? `${day} — ${occasions.join("، ")}` : day;
}
