import type { LucideIcon } from "lucide-react";
import { Button, type ButtonProps } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";

interface MediaButtonProps extends ButtonProps {
  icon: LucideIcon;
  label: string;
}

/** Can be seen on every picture. */
export function MediaButton({ icon: Icon, label, className, ...rest }: MediaButtonProps) {
  return (
    <Button
      variant="ghost"
      size="icon"
      aria-label={label}
      className={cn("pointer-events-auto flex-none bg-black/50 text-white active:bg-black/80", className)}
      {...rest}
    >
      <Icon />
    </Button>
  );
}
