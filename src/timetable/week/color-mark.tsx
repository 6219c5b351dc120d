import { cn } from "@/shell/controls/cn";

/** The coloured stroke at the start of a lesson. */
export function ColorMark({ color, className }: { color: string; className?: string }) {
  return (
    <span
      aria-hidden
      style={{ backgroundColor: color }}
      className={cn("h-4.5 w-1 flex-none rounded-[2px]", className)}
    />
  );
}
