import { ChevronDown, TriangleAlert } from "lucide-react";
import { useState } from "react";
import type { Subject } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { filledCellsOf, type ScheduleGrids } from "@/timetable/model/schedule-grids";
import {
  buildNonRotatingWarnings,
  buildRotatingWarnings,
  type WeeklyCountWarning,
} from "@/timetable/model/weekly-count-warnings";
import { formatSessionsFa, WEEK_LABEL } from "@/timetable/model/weekly-hours";
import { SubjectLine } from "./subject-line";

interface WeeklyCountWarningsProps {
  subjects: readonly Subject[];
  grade: number;
  isRotating: boolean;
  grids: ScheduleGrids;
  /** Puts the official number into words. */
  describe?: (warning: WeeklyCountWarning) => string;
}

/** The subjects whose lessons differ from the official number. */
export function WeeklyCountWarnings({
  subjects,
  grade,
  isRotating,
  grids,
  describe = describeDifference,
}: WeeklyCountWarningsProps) {
  // Whoever begins with an empty week needs no list of all that is missing.
  const [startsOpen] = useState(() => filledCellsOf(grids.odd).length > 0);
  const warnings = isRotating
    ? buildRotatingWarnings(subjects, grids.odd, grids.even, grade)
    : buildNonRotatingWarnings(subjects, grids.odd, grade);
  if (warnings.length === 0) return null;
  return (
    <details
      open={startsOpen}
      className="group/warnings rounded-md bg-warning-tint text-sm text-warning-foreground"
    >
      <summary className="tall-12 flex cursor-pointer list-none items-center gap-2.5 rounded-md px-3.5 py-2 font-bold [&::-webkit-details-marker]:hidden">
        <TriangleAlert />
        <span className="flex-1">هشدار تعداد جلسات هفتگی</span>
        <ChevronDown size={18} className="group-open/warnings:rotate-180" />
      </summary>
      <ul className="px-3.5 pb-3 font-medium text-xs">
        {warnings.map((warning) => (
          <SubjectLine key={`${warning.id} ${warning.parity}`} color={warning.color}>
            {warning.name}
            {warning.parity && ` (${WEEK_LABEL[warning.parity]})`} — {toPersianDigits(warning.current)} جلسه
            ثبت شده{describe(warning)}
          </SubjectLine>
        ))}
      </ul>
    </details>
  );
}

function describeDifference({ required, current }: WeeklyCountWarning): string {
  const difference = formatSessionsFa(Math.abs(required - current));
  const inWords = current < required ? `${difference} جلسه کم` : `${difference} جلسه زیاد`;
  return ` · باید ${formatSessionsFa(required)} جلسه باشد (${inWords})`;
}
