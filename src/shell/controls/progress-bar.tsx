import { cn } from "./cn";

const TONES = {
  primary: "bg-primary-ink",
  success: "bg-success",
  warning: "bg-warning-mark",
  destructive: "bg-destructive",
  info: "bg-info",
};

interface ProgressBarProps {
  /** What goes on or has been reached, for whoever can't see the bar. */
  label: string;
  value: number;
  max?: number;
  tone?: keyof typeof TONES;
}

/** How much of something is done. The number stands beside it as text. */
export function ProgressBar({ label, value, max = 100, tone = "primary" }: ProgressBarProps) {
  const percent = max > 0 ? Math.min(Math.max((value / max) * 100, 0), 100) : 0;
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuenow={Math.round(percent)}
      className="h-2.5 overflow-hidden rounded-full bg-muted"
    >
      <div className={cn("h-full rounded-full", TONES[tone])} style={{ width: `${percent}%` }} />
    </div>
  );
}
