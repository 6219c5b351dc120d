import { ChevronLeft, ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import { WEEKDAY_INITIALS } from "@/store/rules/dates";
import { type JalaliMonthKey, monthTitle, shiftMonth } from "@/store/rules/jalali-months";
import { Button } from "./button";

interface MonthBarProps {
  month: JalaliMonthKey;
  onTurn: (month: JalaliMonthKey) => void;
  /** There is no way beyond it. */
  last?: JalaliMonthKey;
  /** Stands in the place of the month's name. */
  children?: ReactNode;
}

/** The month that is shown, between the ways to its neighbours. */
export function MonthBar({ month, onTurn, last, children }: MonthBarProps) {
  return (
    <div className="flex flex-1 items-center justify-between gap-1">
      <Button variant="ghost" size="icon" aria-label="ماه قبل" onClick={() => onTurn(shiftMonth(month, -1))}>
        <ChevronRight />
      </Button>
      {children || (
        <b aria-live="polite" className="text-center font-bold text-lg">
          {monthTitle(month)}
        </b>
      )}
      <Button
        variant="ghost"
        size="icon"
        aria-label="ماه بعد"
        disabled={last !== undefined && month >= last}
        onClick={() => onTurn(shiftMonth(month, 1))}
      >
        <ChevronLeft />
      </Button>
    </div>
  );
}

/** Stand above the seven columns of a month's days. */
export function WeekdayInitials() {
  return (
    <div aria-hidden className="grid grid-cols-7 gap-0.5 text-center text-muted-foreground text-xs">
      {WEEKDAY_INITIALS.map((initial) => (
        <span key={initial} className="py-1">
          {initial}
        </span>
      ))}
    </div>
  );
}
