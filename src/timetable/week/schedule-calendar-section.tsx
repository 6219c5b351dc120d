import { Calendar } from "lucide-react";
import { Fold } from "@/shell/controls/fold";
import { useMediaQuery } from "@/shell/controls/use-media-query";
import { keepCalendarPreference, useCalendarPreference } from "./calendar-preference";
import { OccasionsCalendar } from "./occasions-calendar";

/** Until the teacher opens or closes it, the calendar is open where it stands beside the week. */
export function ScheduleCalendarSection() {
  const isWide = useMediaQuery("(min-width: 1024px)");
  const preference = useCalendarPreference();
  const isOpen = preference ? preference === "open" : isWide;
  return (
    <Fold
      icon={Calendar}
      title="تقویم"
      isOpen={isOpen}
      onToggle={(opens) => keepCalendarPreference(opens ? "open" : "closed")}
      className="w-full min-w-0 lg:max-w-md"
    >
      <div className="mx-auto max-w-md">
        <OccasionsCalendar />
      </div>
    </Fold>
  );
}
