import { useEffect } from "react";
import { useChipStrip } from "@/shell/controls/snap-strip";
import type { Subject } from "@/store/core/records";

interface SubjectChipsProps {
  subjects: readonly Subject[];
  chosenId: string | undefined;
  onChoose: (id: string) => void;
}

/** In one line to the edges of the card, since each line more pushes the students down. */
export function SubjectChips({ subjects, chosenId, onChoose }: SubjectChipsProps) {
  const { stripRef, centerChip } = useChipStrip();
  useEffect(() => {
    if (chosenId) centerChip(chosenId);
  }, [centerChip, chosenId]);
  if (subjects.length === 0) return null;
  return (
    <fieldset aria-label="درس" className="-mx-4 -my-1 min-w-0">
      <div ref={stripRef} className="chip-row overscroll-x-contain px-4 py-1">
        {subjects.map(({ id, name }) => (
          <button
            key={id}
            type="button"
            data-strip-chip={id}
            aria-pressed={id === chosenId}
            onClick={() => onChoose(id)}
            className="chip press touch-area flex-none"
          >
            {name}
          </button>
        ))}
      </div>
    </fieldset>
  );
}
