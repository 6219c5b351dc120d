import { toPersianDigits } from "@/store/rules/digits";
import { cn } from "./cn";

interface Step {
  title: string;
  description?: string;
  state?: "done" | "current";
}

interface StepFlowProps {
  steps: readonly Step[];
  /** Shown under the last step while that step is current. */
  endMessage?: string;
}

export function StepFlow({ steps, endMessage }: StepFlowProps) {
  return (
    <ol aria-label="مراحل">
      {steps.map((step, index) => {
        const isLast = index === steps.length - 1;
        return (
          <li
            key={step.title}
            aria-current={step.state === "current" ? "step" : undefined}
            className="relative flex gap-3 pb-5 last:pb-0"
          >
            {!isLast && (
              <span
                aria-hidden
                className={cn(
                  "absolute start-[15px] top-9 bottom-1 w-0.5 rounded-full",
                  step.state ? "bg-primary-ink" : "bg-line",
                )}
              />
            )}
            <span
              className={cn(
                "grid size-8 flex-none place-items-center rounded-full font-bold text-sm leading-none",
                step.state ? "bg-accent text-primary-ink" : "bg-muted text-muted-foreground",
                step.state === "current" && "outline-2 outline-primary-ink outline-offset-2",
              )}
            >
              {toPersianDigits(index + 1)}
            </span>
            <div className="min-w-0 flex-1 pt-0.5">
              <p className={cn("font-semibold", !step.state && "text-muted-foreground")}>{step.title}</p>
              {step.description && <p className="text-muted-foreground text-sm">{step.description}</p>}
              {isLast && step.state === "current" && endMessage && (
                <p className="mt-1 font-medium text-primary-ink text-sm">{endMessage}</p>
              )}
            </div>
          </li>
        );
      })}
    </ol>
  );
}
