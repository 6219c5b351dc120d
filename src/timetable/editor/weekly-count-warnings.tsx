import { TriangleAlert } from "lucide-react";
import { useState } from "react";
import { Fold } from "@/shell/controls/fold";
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
    <Fold
      title={
        <span className="flex items-center gap-2.5">
          <TriangleAlert aria-hidden />
          هشدار تعداد جلسات هفتگی
        </span>
      }
      startsOpen={startsOpen}
      className="rounded-md border-0 bg-warning-tint text-warning-foreground shadow-none"
    >
      <ul className="font-medium text-xs">
        {warnings.map((warning) => (
          <SubjectLine key={`${warning.id} ${warning.parity}`} color={warning.color}>
            {warning.name}
            {warning.parity && ` (${WEEK_LABEL[warning.parity]})`} — {toPersianDigits(warning.current)} جلسه
            ثبت شده{describe(warning)}
          </SubjectLine>
        ))}
      </ul>
    </Fold>
  );
}

function describeDifference({ required, current }: WeeklyCountWarning): string {
  const difference = formatSessionsFa(Math.abs(required - current));
  const inWords = current < required ? `${difference} جلسه کم` : `${difference} جلسه زیاد`;
  return ` · باید ${formatSessionsFa(required)} جلسه باشد (${inWords})`;
}
