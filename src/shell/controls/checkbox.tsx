import { Check } from "lucide-react";
import type { ComponentProps } from "react";
import { cn } from "./cn";

/** The native box lies invisibly over the drawn one, large enough for a thumb; it takes every press and keeps the state. */
export function Checkbox({ className, ...rest }: Omit<ComponentProps<"input">, "type">) {
  return (
    <span className={cn("relative inline-grid size-5.5 flex-none", className)}>
      <input
        data-slot="checkbox"
        {...rest}
        type="checkbox"
        className="peer absolute -inset-[11px] z-1 m-0 size-11 cursor-pointer appearance-none opacity-0 disabled:cursor-not-allowed"
      />
      <span
        className={cn(
          "grid place-items-center rounded-[7px] border-2 border-control-line bg-input text-transparent",
          "peer-checked:border-primary peer-checked:bg-primary peer-checked:text-primary-foreground",
          "peer-disabled:opacity-50 peer-focus-visible:outline-3 peer-focus-visible:outline-ring peer-focus-visible:outline-offset-2",
        )}
      >
        <Check size={16} strokeWidth={2.4} />
      </span>
    </span>
  );
}
