import { useId } from "react";

interface ToggleRowProps {
  title: string;
  description: string;
  enabled: boolean;
  onChange: (enabled: boolean) => void;
}

/** The whole row is the switch. */
export function ToggleRow({ title, description, enabled, onChange }: ToggleRowProps) {
  const id = useId();
  return (
    <label className="flex cursor-pointer items-center gap-3 px-1 py-0.5">
      <span className="grid min-w-0 flex-1">
        <span id={id} className="font-semibold leading-normal">
          {title}
        </span>
        <span id={`${id}-more`} className="text-muted-foreground text-xs">
          {description}
        </span>
      </span>
      <button
        type="button"
        role="switch"
        aria-checked={enabled}
        aria-labelledby={id}
        aria-describedby={`${id}-more`}
        onClick={() => onChange(!enabled)}
        className="switch"
      />
    </label>
  );
}
