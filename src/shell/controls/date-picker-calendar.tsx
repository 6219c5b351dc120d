import { ChevronDown, X } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef } from "react";
import {
  addDays,
  getDayOfWeek,
  getTodayString,
  JALALI_MONTHS,
  parseDateLocal,
  toDateString,
  toJalali,
} from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import {
  type JalaliMonthKey,
  monthDates,
  monthName,
  monthOf,
  monthTitle,
  readMonth,
  shiftMonth,
} from "@/store/rules/jalali-months";
import { BottomSheetSelect } from "./bottom-sheet-select";
import { Button } from "./button";
import { cn } from "./cn";
import { MonthBar, WeekdayInitials } from "./month-bar";

const FIRST_YEAR = 1380;

interface DatePickerCalendarProps {
  shown: JalaliMonthKey;
  onTurn: (month: JalaliMonthKey) => void;
  value: string;
  min?: string;
  max?: string;
  yearSelect: boolean;
  onChoose: (date: string) => void;
  onClose: () => void;
}

export function DatePickerCalendar({ shown, onTurn, yearSelect, onClose, ...days }: DatePickerCalendarProps) {
  return (
    <div className="px-4 pt-3 pb-4">
      <div className="mb-2 flex gap-1">
        <MonthBar month={shown} onTurn={onTurn}>
          {yearSelect && <MonthAndYear shown={shown} onTurn={onTurn} />}
        </MonthBar>
        <Button variant="secondary" size="icon" aria-label="بستن" onClick={onClose}>
          <X />
        </Button>
      </div>
      <WeekdayInitials />
      <DayGrid shown={shown} onTurn={onTurn} {...days} />
    </div>
  );
}

function MonthAndYear({ shown, onTurn }: Pick<DatePickerCalendarProps, "shown" | "onTurn">) {
  const { jy, jm } = readMonth(shown);
  const thisYear = toJalali(getTodayString()).jy;
  const years = Array.from({ length: thisYear - FIRST_YEAR + 1 }, (_, back) => thisYear - back);
  return (
    <div className="flex flex-1 justify-center gap-1.5">
      <BottomSheetSelect
        title="ماه"
        options={JALALI_MONTHS.map((label, index) => ({ label, value: index + 1 }))}
        value={jm}
        onChange={(month) => onTurn(shiftMonth(shown, month - jm))}
        renderTrigger={(open) => <PickButton name="ماه" text={monthName(shown)} onClick={open} />}
      />
      <BottomSheetSelect
        title="سال"
        options={years.map((year) => ({ label: toPersianDigits(year), value: year }))}
        value={jy}
        onChange={(year) => onTurn(shiftMonth(shown, 12 * (year - jy)))}
        renderTrigger={(open) => <PickButton name="سال" text={toPersianDigits(jy)} onClick={open} />}
      />
    </div>
  );
}

function PickButton({ name, text, onClick }: { name: string; text: string; onClick: () => void }) {
  return (
    <Button
      variant="quiet"
      size="sm"
      aria-haspopup="dialog"
      aria-label={`${name}: ${text}`}
      onClick={onClick}
      className="gap-1 px-2.5"
    >
      {text}
      <ChevronDown size={14} />
    </Button>
  );
}

type DayGridProps = Pick<DatePickerCalendarProps, "shown" | "onTurn" | "value" | "min" | "max" | "onChoose">;

function DayGrid({ shown, onTurn, value, min, max, onChoose }: DayGridProps) {
  const grid = useRef<HTMLDivElement>(null);
  const goal = useRef<string>(undefined);
  const dates = monthDates(shown);
  const today = getTodayString();
  const start = [value, today].find((date) => dates.includes(date)) ?? dates[0];

  const focusDay = (date: string) =>
    grid.current?.querySelector<HTMLElement>(`[data-date="${date}"]`)?.focus();
  // An arrow key can lead into another month: its day takes the focus once it is drawn.
  useEffect(() => {
    if (goal.current) focusDay(goal.current);
    goal.current = undefined;
  });

  function moveByArrows(event: KeyboardEvent<HTMLElement>) {
    const from = (event.target as HTMLElement).dataset.date;
    const date = from && dateByKey(from, event.key);
    if (!date) return;
    event.preventDefault();
    if (dates.includes(date)) return focusDay(date);
    goal.current = date;
    onTurn(monthOf(date));
  }

  const blanks = getDayOfWeek(parseDateLocal(dates[0] ?? today));
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be a grid in older browsers.
    <div
      ref={grid}
      role="group"
      aria-label={monthTitle(shown)}
      onKeyDown={moveByArrows}
      className="grid aspect-7/6 grid-cols-7 content-start gap-0.5"
    >
      {dates.map((date, index) => {
        const isSelected = date === value;
        const isToday = date === today;
        const isDisabled = (min !== undefined && date < min) || (max !== undefined && date > max);
        return (
          <button
            key={date}
            type="button"
            data-date={date}
            data-first-focus={date === start || undefined}
            tabIndex={date === start ? 0 : -1}
            aria-disabled={isDisabled || undefined}
            aria-pressed={isSelected}
            aria-current={isToday ? "date" : undefined}
            onClick={isDisabled ? undefined : () => onChoose(date)}
            style={index === 0 ? { gridColumnStart: blanks + 1 } : undefined}
            className={cn(
              "press grid aspect-square min-h-10 place-items-center rounded-[12px] border border-transparent font-medium text-base leading-none",
              isSelected
                ? "bg-primary font-bold text-primary-foreground"
                : isToday
                  ? "border-primary-ink bg-accent font-bold text-primary-ink"
                  : isDisabled
                    ? "text-faint-foreground opacity-50"
                    : "active:bg-muted",
              isDisabled && "cursor-not-allowed",
            )}
          >
            {toPersianDigits(index + 1)}
          </button>
        );
      })}
    </div>
  );
}

/** Right to left, so the left arrow leads to the next day. */
function dateByKey(from: string, key: string): string | undefined {
  const steps: Record<string, number> = { ArrowLeft: 1, ArrowRight: -1, ArrowDown: 7, ArrowUp: -7 };
  const step = steps[key];
  return step === undefined ? undefined : toDateString(addDays(parseDateLocal(from), step));
}
