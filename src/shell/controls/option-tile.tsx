import { Check } from "lucide-react";
import type { ReactNode } from "react";

interface OptionTileProps {
  label: string;
  hint?: string;
  isChosen: boolean;
  onChoose: () => void;
  /** An icon or a sample, above the words. */
  children?: ReactNode;
}

/** One of a few options that are easier to see than to read. Mere words take `RadioChipGroup`. */
export function OptionTile({ label, hint, isChosen, onChoose, children }: OptionTileProps) {
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      onClick={onChoose}
      className="option press grid min-h-20 content-center justify-items-center gap-0.5 px-1.5 py-2.5 text-center text-muted-foreground text-sm aria-pressed:text-accent-foreground"
    >
      {children}
      <b className="relative max-w-[calc(100%-2.5rem)] font-semibold text-foreground">
        {/* Beside the centred words, which leave room for it and stay where they are. */}
        {isChosen && <Check aria-hidden className="absolute end-full top-1 me-1 size-4" />}
        {label}
      </b>
      {hint && <small className="text-2xs">{hint}</small>}
    </button>
  );
}
