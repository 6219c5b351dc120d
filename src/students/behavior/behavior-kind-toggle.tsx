import { ThumbsDown, ThumbsUp } from "lucide-react";
import type { BehaviorKind } from "@/roster/behavior-service";
import { cn } from "@/shell/controls/cn";

const KINDS = [
  { kind: "positive", label: "مثبت", Icon: ThumbsUp, tone: "chosen-success" },
  { kind: "negative", label: "منفی", Icon: ThumbsDown, tone: "chosen-destructive" },
] as const;

interface BehaviorKindToggleProps {
  kind: BehaviorKind;
  onChange: (kind: BehaviorKind) => void;
}

export function BehaviorKindToggle({ kind, onChange }: BehaviorKindToggleProps) {
  return (
    <div className="grid flex-1 grid-cols-2 gap-2">
      {KINDS.map(({ kind: each, label, Icon, tone }) => (
        <button
          key={each}
          type="button"
          aria-pressed={each === kind}
          onClick={() => onChange(each)}
          className={cn(
            "press tall-12 flex items-center justify-center gap-2 rounded-md border-2 border-transparent bg-muted font-bold",
            tone,
          )}
        >
          <Icon aria-hidden />
          {label}
        </button>
      ))}
    </div>
  );
}
