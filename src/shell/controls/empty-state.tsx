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
  /** How deep the title stands in the page. */
  heading?: "h1" | "h2" | "h3";
  description?: string;
  tone?: SubjectColor;
  /** Less space, no icon. */
  compact?: boolean;
  children?: ReactNode;
}

export function EmptyState({
  icon: Icon,
  title,
  heading: Heading = "h2",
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
      <Heading className="max-w-[26ch] text-balance font-bold text-lg">{title}</Heading>
      {description && (
        <p className="max-w-[30ch] text-balance text-muted-foreground text-sm leading-[1.75]">
          {description}
        </p>
      )}
      {children}
    </div>
  );
}
