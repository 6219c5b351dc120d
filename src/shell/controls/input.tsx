import type { ComponentProps } from "react";
import { cn } from "./cn";

/** The look of every field: text inputs, selects and the triggers of pickers. */
export const fieldClass = cn(
  "tall-12 w-full rounded-md border border-control-line bg-input px-3.5 py-2 text-right text-base leading-[1.6]",
  "placeholder:text-faint-foreground placeholder:opacity-100",
  "disabled:cursor-not-allowed disabled:bg-muted disabled:opacity-60",
  "aria-invalid:border-destructive aria-invalid:shadow-[0_0_0_3px_var(--destructive-tint)]",
  "focus-visible:border-ring",
);

export function Input({ className, ...rest }: ComponentProps<"input">) {
  return <input data-slot="input" {...rest} className={cn(fieldClass, className)} />;
}
