import { ChevronDown } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "@/shell/controls/cn";

interface RowHeadingProps {
  title: ReactNode;
  children?: ReactNode;
  isOpen?: boolean;
  /** Makes the words a button that opens what the row has more to tell. */
  onToggle?: () => void;
  className?: string;
}

/** The words of a row: its title and, below it, a second line. */
export function RowHeading({ title, children, isOpen = false, onToggle, className }: RowHeadingProps) {
  const words = (
    <span className="grid min-w-0 flex-1">
      <span className="wrap-anywhere relative font-semibold leading-relaxed">{title}</span>
      {children && (
        <span className="wrap-anywhere whitespace-pre-line text-muted-foreground text-xs">{children}</span>
      )}
    </span>
  );
  const look = cn("flex min-h-11 min-w-0 flex-1 items-center gap-2 text-start", className);
  if (!onToggle) return <div className={look}>{words}</div>;
  return (
    <button type="button" aria-expanded={isOpen} onClick={onToggle} className={cn(look, "rounded-sm")}>
      {words}
      <ChevronDown
        aria-hidden
        className={cn(
          "size-4 text-muted-foreground transition-transform duration-(--dur-base)",
          isOpen && "rotate-180",
        )}
      />
    </button>
  );
}
