import { useId } from "react";
import { cn } from "@/shell/controls/cn";
import { labelClass } from "@/shell/controls/field";
import type { HomeworkLevel } from "@/store/core/records";
import { type HomeworkLevelMeta, LEVEL_META, LEVEL_ORDER } from "@/store/rules/homework-levels";

const CHOSEN: Readonly<Record<HomeworkLevelMeta["chipTone"], string>> = {
  primary: "",
  warning: "chosen-warning",
  violet:
    "aria-pressed:border-(--cat-grape-vivid) aria-pressed:bg-(--cat-grape-tint) aria-pressed:text-(--cat-grape-ink)",
  success: "chosen-success",
};

interface HomeworkLevelChipsProps {
  level: HomeworkLevel;
  onLevel: (level: HomeworkLevel) => void;
}

export function HomeworkLevelChips({ level, onLevel }: HomeworkLevelChipsProps) {
  const id = useId();
  return (
    <fieldset aria-labelledby={id} className="grid min-w-0 gap-1.5">
      <span id={id} className={labelClass}>
        نوع تکلیف
      </span>
      <div className="flex flex-wrap gap-2">
        {LEVEL_ORDER.map((each) => (
          <button
            key={each}
            type="button"
            aria-pressed={each === level}
            onClick={() => onLevel(each)}
            className={cn("chip press touch-area", CHOSEN[LEVEL_META[each].chipTone])}
          >
            {LEVEL_META[each].label}
          </button>
        ))}
      </div>
    </fieldset>
  );
}
