import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { buttonClass } from "./button";
import { cn } from "./cn";
import type { SubjectColor } from "./subject-colors";

/** The look of the main action, a link or a button. */
export const emptyStateActionClass = cn(buttonClass(), "mt-3");

interface EmptyStateProps {
  icon: LucideIcon;
  title: string;
  description?: string;
  tone?: SubjectColor;
  /** Less space, no icon. */
  compact?: boolean;
  children?: ReactNode;
}

export function EmptyState({
  icon: Icon,
  title,
  description,
  tone = "lagoon",
  compact = false,
  children,
}: EmptyStateProps) {
  return (
    <div className={cn("grid justify-items-center gap-1.5 text-center", compact ? "px-4 py-4" : "px-6 py-8")}>
      {!compact && (
        <div aria-hidden className={cn("empty-orb mb-2.5", `cat-${tone}`)}>
          <Icon />
        </div>
      )}
      <h3 className="font-bold text-lg">{title}</h3>
      {description && (
        <p className="max-w-[30ch] text-muted-foreground text-sm leading-[1.75]">{description}</p>
      )}
      {children}
    </div>
  );
}
