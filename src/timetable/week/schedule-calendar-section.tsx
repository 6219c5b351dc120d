import { Calendar, ChevronDown, ChevronUp } from "lucide-react";
import { useId } from "react";
import { useMediaQuery } from "@/shell/controls/use-media-query";
import { keepCalendarPreference, useCalendarPreference } from "./calendar-preference";
import { MonthCalendar } from "./month-calendar";

/** Until the teacher opens or closes it, the calendar is open where it stands beside the week. */
export function ScheduleCalendarSection() {
  const panel = useId();
  const isWide = useMediaQuery("(min-width: 1024px)");
  const preference = useCalendarPreference();
  const isOpen = preference ? preference === "open" : isWide;
  const Chevron = isOpen ? ChevronUp : ChevronDown;
  return (
    <section className="card w-full min-w-0 overflow-clip lg:max-w-md">
      <h2>
        <button
          type="button"
          aria-expanded={isOpen}
          aria-controls={panel}
          onClick={() => keepCalendarPreference(isOpen ? "closed" : "open")}
          className="flex min-h-14 w-full items-center gap-2.5 px-4 py-2 text-start font-bold focus-visible:-outline-offset-3 active:bg-muted"
        >
          <Calendar className="text-primary-ink" />
          <span className="flex-1">تقویم</span>
          <Chevron size={18} />
        </button>
      </h2>
      {/* Stays mounted while hidden: the shown month and the chosen day are still there when it opens again. */}
      <div id={panel} hidden={!isOpen} className="mx-auto max-w-md px-3.5 pb-3.5">
        <MonthCalendar />
      </div>
    </section>
  );
}
