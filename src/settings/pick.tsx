import type { ReactNode } from "react";

interface PickProps {
  isChosen: boolean;
  onChoose: () => void;
  children: ReactNode;
}

/** One of a few options drawn as a tile. */
export function Pick({ isChosen, onChoose, children }: PickProps) {
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      onClick={onChoose}
      className="press grid min-h-20 content-center justify-items-center gap-0.5 rounded-md border border-line bg-card px-1.5 py-2.5 text-center text-muted-foreground text-sm aria-pressed:border-primary-ink aria-pressed:bg-accent aria-pressed:text-accent-foreground aria-pressed:shadow-[inset_0_0_0_1px_var(--primary-ink)]"
    >
      {children}
    </button>
  );
}
