import type { LucideIcon } from "lucide-react";
import type { ReactNode, Ref } from "react";
import { cn } from "./cn";

const TONES = {
  neutral: "bg-muted text-muted-foreground",
  info: "bg-info-tint text-info-foreground",
  success: "bg-success-tint text-success-foreground",
  warning: "bg-warning-tint text-warning-foreground",
  destructive: "bg-destructive-tint text-destructive-foreground",
};

interface NoticeProps {
  tone: keyof typeof TONES;
  icon?: LucideIcon;
  /** "status" for what comes while the page is open, "alert" for what can't wait. */
  role?: "status" | "alert";
  /** A small button; it moves below the words where there is no room for it. */
  action?: ReactNode;
  className?: string;
  ref?: Ref<HTMLDivElement>;
  children: ReactNode;
}

/** A message in the flow of the page. A failure takes `ErrorBanner`, or `ActionError` beside its button. */
export function Notice({ tone, icon: Icon, role, action, className, ref, children }: NoticeProps) {
  return (
    <div
      ref={ref}
      role={role}
      className={cn("banner", action && "flex-wrap items-center", TONES[tone], className)}
    >
      {Icon && <Icon aria-hidden />}
      <div className={cn("min-w-0 flex-1", action && "basis-48")}>{children}</div>
      {action}
    </div>
  );
}
