import { Minus, Plus } from "lucide-react";
import { Button } from "@/shell/controls/button";
import { toPersianDigits } from "@/store/rules/digits";
import { isSecondaryGrade } from "@/store/rules/grades";
import { MAX_SECONDARY_BELLS } from "@/timetable/model/weekly-hours";

interface SecondaryBellsStepperProps {
  grade: number | undefined;
  bells: number;
  /** The highest lesson in use: fewer would hide it. */
  minBells: number;
  onChange: (bells: number) => void;
}

/** Sets the lessons a day of a secondary class. */
export function SecondaryBellsStepper({ grade, bells, minBells, onChange }: SecondaryBellsStepperProps) {
  if (!isSecondaryGrade(grade)) return null;
  return (
    <div className="card flex items-center gap-1 py-2 ps-4 pe-2">
      <span className="flex-1 font-semibold">زنگ در روز</span>
      <Button
        variant="secondary"
        size="icon"
        aria-label="زنگ کمتر"
        disabled={bells <= Math.max(1, minBells)}
        onClick={() => onChange(bells - 1)}
      >
        <Minus />
      </Button>
      <span aria-live="polite" className="min-w-10 text-center font-bold text-lg">
        {toPersianDigits(bells)}
      </span>
      <Button
        variant="secondary"
        size="icon"
        aria-label="زنگ بیشتر"
        disabled={bells >= MAX_SECONDARY_BELLS}
        onClick={() => onChange(bells + 1)}
      >
        <Plus />
      </Button>
    </div>
  );
}
