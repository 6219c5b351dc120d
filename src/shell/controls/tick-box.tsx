import { Check, Minus } from "lucide-react";
import { cn } from "./cn";

interface TickBoxProps {
  isTicked: boolean;
  /** Some of what it stands for is ticked, but not all. */
  isHalf?: boolean;
  /** The colours while it is ticked. */
  tickedClass?: string;
}

/** The drawing of a checkbox, for a button that is one as a whole. */
export function TickBox({
  isTicked,
  isHalf = false,
  tickedClass = "border-primary bg-primary text-primary-foreground",
}: TickBoxProps) {
  return (
    <span
      aria-hidden
      className={cn(
        "grid size-5.5 flex-none place-items-center rounded-[7px] border-2",
        isTicked || isHalf ? tickedClass : "border-control-line bg-input text-transparent",
      )}
    >
      {isHalf ? <Minus size={16} strokeWidth={2.4} /> : <Check size={16} strokeWidth={2.4} />}
    </span>
  );
}
