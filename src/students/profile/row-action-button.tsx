import type { LucideIcon } from "lucide-react";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";

interface RowActionButtonProps {
  icon: LucideIcon;
  label: string;
  tone?: "neutral" | "danger";
  onClick: () => void;
}

/** One action at the end of a row. Several of them stand close together. */
export function RowActionButton({ icon: Icon, label, tone = "neutral", onClick }: RowActionButtonProps) {
  return (
    <Button
      variant="ghost"
      size="icon"
      aria-label={label}
      title={label}
      onClick={onClick}
      className={cn("flex-none", tone === "danger" ? "text-destructive-foreground" : "text-muted-foreground")}
    >
      <Icon />
    </Button>
  );
}
