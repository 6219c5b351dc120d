import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";

interface ExcusedChoiceButtonsProps {
  /** Undefined while undecided; `false` is an answer. */
  value: boolean | undefined;
  onChange: (value: boolean | undefined) => void;
}

const CHOICES = [
  { value: true, tone: "chosen-success" },
  { value: false, tone: "chosen-destructive" },
];

/** Whether an absence was excused. A press on the chosen answer takes it back. */
export function ExcusedChoiceButtons({ value, onChange }: ExcusedChoiceButtonsProps) {
  return (
    <div className="grid grid-cols-2 gap-2">
      {CHOICES.map((choice) => {
        const isChosen = value === choice.value;
        return (
          <Button
            key={String(choice.value)}
            variant="secondary"
            aria-pressed={isChosen}
            onClick={() => onChange(isChosen ? undefined : choice.value)}
            className={cn("border-2", choice.tone)}
          >
            {absenceExcusedLabel(choice.value)}
          </Button>
        );
      })}
    </div>
  );
}

export function absenceExcusedLabel(excused: boolean | undefined): string {
  if (excused === undefined) return "—";
  return excused ? "موجه" : "غیرموجه";
}
