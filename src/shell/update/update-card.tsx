import { X } from "lucide-react";
import { type ReactNode, useEffect, useState } from "react";
import { Button } from "@/shell/controls/button";

const GAP = 12;

interface UpdateCardProps {
  title: ReactNode;
  text: string;
  onLater: () => void;
  children: ReactNode;
}

/** Lies over the lower end of the page, above the navigation, and leaves the rest usable. */
export function UpdateCard({ title, text, onLater, children }: UpdateCardProps) {
  const [card, setCard] = useState<HTMLElement | null>(null);
  useEffect(() => (card ? keepOffBars(card) : undefined), [card]);
  return (
    <div
      ref={setCard}
      role="dialog"
      aria-modal={false}
      aria-label="نسخه‌ی تازه‌ی دورویک معلم"
      className="fixed inset-x-4 bottom-[calc(86px+env(safe-area-inset-bottom))] z-56 mx-auto grid max-h-[70vh] max-w-md gap-3 overflow-y-auto rounded-lg border border-line bg-sheet p-4 shadow-sheet lg:bottom-6"
    >
      <div className="flex items-start gap-3">
        <img src="/icons/icon.svg" alt="" className="size-11 flex-none rounded-sm" />
        <div className="min-w-0 flex-1">
          <h2 className="font-bold text-lg">{title}</h2>
          <p className="text-muted-foreground text-sm">{text}</p>
        </div>
        <Button variant="ghost" size="icon" aria-label="بعداً" className="-me-2 -mt-2" onClick={onLater}>
          <X />
        </Button>
      </div>
      {children}
    </div>
  );
}

/** The card comes by itself: on top of a page's save button, or of the bar of selected things, it would take the tap meant for that, and load the page again. */
function keepOffBars(card: HTMLElement): () => void {
  function place() {
    card.style.marginBottom = "";
    const own = card.getBoundingClientRect();
    const bar = document.querySelector(".save-bar, [data-selection-bar]")?.getBoundingClientRect();
    if (bar && bar.top < own.bottom && own.top < bar.bottom) {
      card.style.marginBottom = `${own.bottom - bar.top + GAP}px`;
    }
  }
  place();
  const changes = new MutationObserver(place);
  changes.observe(document.body, { childList: true, subtree: true });
  window.addEventListener("scroll", place, { passive: true });
  window.addEventListener("resize", place);
  return () => {
    changes.disconnect();
    window.removeEventListener("scroll", place);
    window.removeEventListener("resize", place);
  };
}
