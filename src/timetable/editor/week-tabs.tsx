import type { WeekParity } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { filledCellsOf, type ScheduleGrids } from "@/timetable/model/schedule-grids";
import { WEEK_LABEL } from "@/timetable/model/weekly-hours";

interface WeekTabsProps {
  grids: ScheduleGrids;
  week: WeekParity;
  onChange: (week: WeekParity) => void;
}

/** Chooses which of two alternating weeks is shown. */
export function WeekTabs({ grids, week, onChange }: WeekTabsProps) {
  return (
    <div className="segments">
      {(["odd", "even"] as const).map((each) => (
        <button
          key={each}
          type="button"
          aria-pressed={each === week}
          onClick={() => onChange(each)}
          className="press"
        >
          {WEEK_LABEL[each]} ({toPersianDigits(filledCellsOf(grids[each]).length)} زنگ)
        </button>
      ))}
    </div>
  );
}
