import { cn } from "@/shell/controls/cn";

interface AcceptChoiceCardProps {
  checked: boolean;
  onSelect: () => void;
  title: string;
  body: string;
  disabled?: boolean;
}

/** One of a few ways that take a sentence to explain, in a `radiogroup`. */
export function AcceptChoiceCard({ checked, onSelect, title, body, disabled }: AcceptChoiceCardProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a native radio can't hold the words that explain it
    <button
      type="button"
      role="radio"
      aria-checked={checked}
      disabled={disabled}
      onClick={onSelect}
      className="option press wrap-anywhere flex items-start gap-3 p-3.5 text-start disabled:opacity-50"
    >
      <span
        aria-hidden
        className={cn(
          "mt-1 grid size-5 flex-none place-items-center rounded-full border-2",
          checked ? "border-primary-ink" : "border-control-line",
        )}
      >
        {checked && <span className="size-2.5 rounded-full bg-primary-ink" />}
      </span>
      <span className="grid min-w-0 flex-1">
        <b className="font-semibold text-foreground">{title}</b>
        <span className="text-muted-foreground text-sm">{body}</span>
      </span>
    </button>
  );
}
