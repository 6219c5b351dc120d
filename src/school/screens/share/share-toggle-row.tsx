import { useId } from "react";
import { cn } from "@/shell/controls/cn";

interface ShareToggleRowProps {
  label: string;
  body: string;
  checked: boolean;
  busy: boolean;
  onChange: (on: boolean) => void;
  nested?: boolean;
}

/** The whole row is the switch. */
export function ShareToggleRow({
  label,
  body,
  checked,
  busy,
  onChange,
  nested = false,
}: ShareToggleRowProps) {
  const id = useId();
  return (
    <label className={cn("flex cursor-pointer items-center gap-3", nested && "ps-4")}>
      <span className="grid min-w-0 flex-1">
        <b id={id} className="font-semibold">
          {label}
        </b>
        <span id={`${id}-more`} className="text-muted-foreground text-sm">
          {body}
        </span>
      </span>
      <button
        type="button"
        role="switch"
        aria-checked={checked}
        aria-labelledby={id}
        aria-describedby={`${id}-more`}
        disabled={busy}
        onClick={() => onChange(!checked)}
        className="switch touch-area disabled:opacity-50"
      />
    </label>
  );
}
