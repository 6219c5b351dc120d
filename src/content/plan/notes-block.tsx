import { ChevronDown } from "lucide-react";
import { useState } from "react";
import { cn } from "@/shell/controls/cn";
import type { StepNote } from "@/store/core/records";
import { toPersianDigits, toPersianText } from "@/store/rules/digits";
import { stepNoteLook } from "./step-note-config";

interface NotesBlockProps {
  notes: readonly StepNote[] | null | undefined;
  startsOpen?: boolean;
  label?: string;
}

/** What concerns safety is always in sight; the other notes wait behind a button. */
export function NotesBlock({ notes, startsOpen = false, label = "نکات آموزشی" }: NotesBlockProps) {
  const [isOpen, setOpen] = useState(startsOpen);
  if (!notes?.length) return null;
  const others = notes.filter(({ type }) => type !== "safety");
  return (
    <div className="grid gap-2">
      <NoteCards notes={notes.filter(({ type }) => type === "safety")} />
      {others.length > 0 && (
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
          className="flex min-h-11 items-center gap-1.5 justify-self-start rounded-sm pe-2 text-start font-semibold text-primary-ink text-sm"
        >
          <ChevronDown aria-hidden className="fold-chevron size-4" />
          {label} ({toPersianDigits(others.length)})
        </button>
      )}
      {isOpen && <NoteCards notes={others} />}
    </div>
  );
}

function NoteCards({ notes }: { notes: readonly StepNote[] }) {
  // biome-ignore lint/suspicious/noArrayIndexKey: the same note may stand in the list twice.
  return notes.map((note, place) => <NoteCard key={place} note={note} />);
}

function NoteCard({ note: { type, text } }: { note: StepNote }) {
  const look = stepNoteLook(type);
  return (
    <div
      className={cn(
        "flex items-start gap-2.5 rounded-sm px-3 py-2.5 text-sm",
        type === "safety" ? "bg-destructive-tint text-destructive-foreground" : "bg-muted",
      )}
    >
      {look && <look.icon aria-hidden className={cn("mt-0.5 size-4.5 flex-none", look.iconClass)} />}
      <div className="min-w-0 flex-1">
        {look && <p className="font-bold">{look.label}</p>}
        <p className="wrap-anywhere whitespace-pre-line">{toPersianText(text)}</p>
      </div>
    </div>
  );
}
