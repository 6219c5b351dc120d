import { X } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "@/shell/controls/button";

interface UpdateCardProps {
  title: ReactNode;
  text: string;
  onLater: () => void;
  children: ReactNode;
}

/** Lies over the lower end of the page, above the navigation, and leaves the rest usable. */
export function UpdateCard({ title, text, onLater, children }: UpdateCardProps) {
  return (
    <div
      role="dialog"
      aria-label="نسخه‌ی تازه‌ی دورویک معلم"
      className="fixed inset-x-4 bottom-[calc(86px+env(safe-area-inset-bottom))] z-45 mx-auto grid max-h-[70dvh] max-w-md gap-3 overflow-y-auto rounded-lg border border-line bg-sheet p-4 shadow-sheet lg:bottom-6"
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
