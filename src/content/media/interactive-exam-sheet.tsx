import { RotateCcw, X } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { toPersianText } from "@/store/rules/digits";
import { UNNAMED_EXAM } from "./export-interactive-exam";

interface InteractiveExamSheetProps {
  html: string;
  caption: string;
  isOpen: boolean;
  onClose: () => void;
}

/** Every opening and every restart begins the exam anew. */
export function InteractiveExamSheet({ html, caption, isOpen, onClose }: InteractiveExamSheetProps) {
  const [attempt, setAttempt] = useState(0);
  const name = caption || UNNAMED_EXAM;
  return (
    <ResponsiveSheet
      open={isOpen}
      onClose={onClose}
      label={name}
      variant="fullscreen"
      maxWidthClass="max-w-3xl"
      frameClassName="xl:h-full"
      bodyClassName="flex flex-col p-0"
    >
      <div className="flex flex-none items-center gap-2.5 px-3 py-2">
        <Button variant="secondary" size="icon" aria-label="بستن" onClick={onClose}>
          <X />
        </Button>
        <h2 className="min-w-0 flex-1 truncate text-center font-bold">{toPersianText(name)}</h2>
        <Button
          variant="secondary"
          size="icon"
          aria-label="شروع دوباره"
          onClick={() => setAttempt(attempt + 1)}
        >
          <RotateCcw />
        </Button>
      </div>
      <iframe
        key={attempt}
        title={name}
        // Without an origin of its own the exam can't reach the application's records.
        sandbox="allow-scripts allow-popups allow-forms"
        srcDoc={html}
        className="w-full flex-1 border-0 bg-white"
      />
    </ResponsiveSheet>
  );
}
