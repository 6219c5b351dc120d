import { ChevronLeft, X } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { isPhoneShell } from "@/platform/native";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { useSwipe } from "./use-swipe";

const FADE_MS = 220;

interface SwipeDismissCardProps {
  /** The card is put away for good. This also comes when the page has been left meanwhile. */
  onDismiss: () => void;
  defaultDismissed: boolean;
  undoText?: string;
  undoDuration?: number;
  /** How far a finger must draw the card aside. */
  threshold?: number;
  children: ReactNode;
}

/** A card that the teacher can put away: with its button in a browser, by swiping on the phone, where she can fetch it back for a while. */
export function SwipeDismissCard({
  onDismiss,
  defaultDismissed,
  undoText = "برگرداندن",
  undoDuration = 5000,
  threshold = 96,
  children,
}: SwipeDismissCardProps) {
  const [isPhone] = useState(isPhoneShell);
  const [state, setState] = useState<"shown" | "closing" | "dismissed">(
    defaultDismissed ? "dismissed" : "shown",
  );
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const { offset, isDragging, handlers } = useSwipe(threshold, close);

  function close() {
    setState("closing");
    timer.current = setTimeout(
      () => {
        onDismiss();
        setState("dismissed");
      },
      isPhone ? undoDuration : FADE_MS,
    );
  }

  function undo() {
    clearTimeout(timer.current);
    setState("shown");
  }

  if (state === "dismissed") return null;
  const isClosing = state === "closing";
  return (
    // The card's place is kept while it can be fetched back, so that nothing below it jumps.
    <div className="grid items-center *:col-start-1 *:row-start-1">
      <div
        inert={isClosing}
        className={cn(
          "card relative flex items-start",
          !isDragging && "transition-[opacity,transform] duration-180",
          isPhone && "touch-pan-y",
        )}
        style={{
          opacity: isClosing ? 0 : Math.max(0, 1 - Math.abs(offset) / threshold),
          transform: isClosing ? "scale(0.98)" : `translateX(${offset}px)`,
        }}
        {...(isPhone && handlers)}
      >
        <div className="min-w-0 flex-1">{children}</div>
        {isPhone ? (
          <span role="img" aria-label="بستن" className="p-3 text-muted-foreground">
            <ChevronLeft />
          </span>
        ) : (
          <Button variant="ghost" size="icon" aria-label="بستن" className="m-1" onClick={close}>
            <X />
          </Button>
        )}
      </div>
      {isPhone && isClosing && (
        <div role="status" className="flex items-center gap-3 px-2 text-sm">
          کارت بسته شد
          <span className="h-1 flex-1 overflow-clip rounded-full bg-muted">
            <span
              className="block h-full origin-right scale-x-0 bg-primary-ink transition-[scale] ease-linear starting:scale-x-100"
              style={{ transitionDuration: `${undoDuration}ms` }}
            />
          </span>
          <Button variant="quiet" size="sm" onClick={undo}>
            {undoText}
          </Button>
        </div>
      )}
    </div>
  );
}
