import { ChevronDown, type LucideIcon } from "lucide-react";
import { type ReactNode, useId, useState } from "react";
import { cn } from "./cn";

interface FoldProps {
  icon?: LucideIcon;
  title: ReactNode;
  /** A badge or a few words before the chevron. */
  end?: ReactNode;
  startsOpen?: boolean;
  /** With `onToggle`, for a caller that keeps the state itself. */
  isOpen?: boolean;
  onToggle?: (isOpen: boolean) => void;
  /** A field inside can't be taken as it is. The fold stays open then, or the teacher would never see why. */
  hasError?: boolean;
  /** For content with cards of its own: the title is then a heading on the page. */
  bare?: boolean;
  className?: string;
  children: ReactNode;
}

/** A part that may be hidden until it is wanted. Its content comes with the first opening and then keeps its state. */
export function Fold({ icon: Icon, title, end, bare = false, className, children, ...state }: FoldProps) {
  const panel = useId();
  const [ownOpen, setOwnOpen] = useState(state.startsOpen ?? false);
  const isOpen = state.isOpen ?? ownOpen;
  const [hasContent, setHasContent] = useState(isOpen);
  if (isOpen && !hasContent) setHasContent(true);
  if (state.hasError && !isOpen) setOwnOpen(true);

  return (
    <section className={cn(bare ? "mt-2 grid gap-2" : "card isolate overflow-clip", className)}>
      <h2 className={cn("font-bold", bare && "text-lg")}>
        <button
          type="button"
          aria-expanded={isOpen}
          aria-controls={panel}
          onClick={() => {
            setOwnOpen(!isOpen);
            state.onToggle?.(!isOpen);
          }}
          className={cn(
            "flex w-full items-center gap-2.5 text-start",
            bare ? "min-h-11 rounded-sm px-1" : "min-h-14 px-4 py-2 -outline-offset-3 active:bg-muted",
          )}
        >
          {Icon && <Icon aria-hidden className="text-primary-ink" />}
          <span className="min-w-0 flex-1">{title}</span>
          {end}
          <ChevronDown aria-hidden className="fold-chevron" />
        </button>
      </h2>
      <div id={panel} hidden={!isOpen} className={bare ? "grid gap-3" : "px-4 pb-4"}>
        {hasContent && children}
      </div>
    </section>
  );
}
