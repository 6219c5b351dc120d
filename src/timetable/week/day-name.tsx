import { cn } from "@/shell/controls/cn";

/** Heads the lessons of a weekday; today's stands out under the highlighter. */
export function DayName({ isToday, children }: { isToday: boolean; children: string }) {
  return (
    <h3
      aria-current={isToday ? "date" : undefined}
      className={cn(
        "w-fit text-sm",
        isToday ? "badge-now -ms-2 rounded-full px-2 font-bold" : "font-medium text-muted-foreground",
      )}
    >
      {children}
    </h3>
  );
}
