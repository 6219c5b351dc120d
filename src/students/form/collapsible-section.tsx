import { ChevronDown } from "lucide-react";
import { type ReactNode, useId, useState } from "react";
import { cn } from "@/shell/controls/cn";

interface CollapsibleSectionProps {
  title: string;
  defaultOpen?: boolean;
  /** A field inside can't be taken as it is. The section stays open then, or the teacher would never see why. */
  hasError?: boolean;
  children: ReactNode;
}

/** Its fields exist only while it is open; the form keeps their values. */
export function CollapsibleSection({
  title,
  defaultOpen = false,
  hasError = false,
  children,
}: CollapsibleSectionProps) {
  const content = useId();
  const [isOpen, setOpen] = useState(defaultOpen);
  if (hasError && !isOpen) setOpen(true);
  return (
    <section className="card overflow-clip">
      <h2>
        <button
          type="button"
          aria-expanded={isOpen}
          aria-controls={content}
          onClick={() => setOpen(!isOpen)}
          className="flex min-h-13 w-full items-center justify-between gap-3 px-4 py-2 text-start font-semibold text-sm focus-visible:-outline-offset-3 active:bg-muted"
        >
          {title}
          <ChevronDown
            aria-hidden
            className={cn("transition-transform duration-(--dur-base)", isOpen && "rotate-180")}
          />
        </button>
      </h2>
      <div id={content} hidden={!isOpen}>
        {isOpen && children}
      </div>
    </section>
  );
}
