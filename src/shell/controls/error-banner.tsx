import { CircleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "./cn";

interface ErrorBannerProps {
  className?: string;
  children: ReactNode;
}

/** Says aloud and in sight what went wrong. */
export function ErrorBanner({ className, children }: ErrorBannerProps) {
  return (
    <div role="alert" className={cn("banner bg-destructive-tint text-destructive-foreground", className)}>
      <CircleAlert aria-hidden />
      <p className="min-w-0 flex-1">{children}</p>
    </div>
  );
}
