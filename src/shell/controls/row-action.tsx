import type { LucideIcon } from "lucide-react";
import type { Ref } from "react";
import { Button } from "./button";
import { cn } from "./cn";

interface RowActionProps {
  ref?: Ref<HTMLButtonElement>;
  icon: LucideIcon;
  label: string;
  tone?: "neutral" | "danger";
  onClick: () => void;
}

/** One action at the end of a `ListRow`. Several of them stand close together. */
export function RowAction({ ref, icon: Icon, label, tone = "neutral", onClick }: RowActionProps) {
  return (
    <Button
      ref={ref}
      variant="ghost"
      size="icon"
      aria-label={label}
      title={label}
      onClick={onClick}
      className={cn(
        "flex-none last:-me-2.5",
        tone === "danger" ? "text-destructive-foreground" : "text-muted-foreground",
      )}
    >
      <Icon />
    </Button>
  );
}
