import { ThumbsDown, ThumbsUp } from "lucide-react";
import type { BehaviorKind } from "@/roster/behavior-service";
import { cn } from "@/shell/controls/cn";

const KINDS = [
  {
    kind: "positive",
    label: "مثبت",
    Icon: ThumbsUp,
    pressed: "border-success bg-success-tint text-success-foreground",
  },
  {
    kind: "negative",
    label: "منفی",
    Icon: ThumbsDown,
    pressed: "border-destructive bg-destructive-tint text-destructive-foreground",
  },
] as const;

interface BehaviorKindToggleProps {
  kind: BehaviorKind;
  onChange: (kind: BehaviorKind) => void;
}

export function BehaviorKindToggle({ kind, onChange }: BehaviorKindToggleProps) {
  return (
    <div className="grid flex-1 grid-cols-2 gap-2">
      {KINDS.map(({ kind: each, label, Icon, pressed }) => (
        <button
          key={each}
          type="button"
          aria-pressed={each === kind}
          onClick={() => onChange(each)}
          className={cn(
            "press tall-12 flex items-center justify-center gap-2 rounded-md border-2 border-transparent bg-muted font-bold",
            each === kind && pressed,
          )}
        >
          <Icon aria-hidden />
          {label}
        </button>
      ))}
    </div>
  );
}
