import { Check } from "lucide-react";
import { useState } from "react";
import { useLaterView } from "@/shell/use-later-view";
import { toPersianDigits } from "@/store/rules/digits";
import type { TeachingReviewEntry, TeachingReviewSession } from "./teaching-review";

const loadSheet = () => import("./teaching-review-sheet").then((module) => module.TeachingReviewSheet);

interface TeachingReviewStripProps {
  entries: readonly TeachingReviewEntry[];
  isUndoing: boolean;
  onUndo: (session: TeachingReviewSession) => void;
}

/** What was recorded today, and behind each subject the way to take it back. */
export function TeachingReviewStrip({ entries, isUndoing, onUndo }: TeachingReviewStripProps) {
  // As it was when the sheet opened: nothing changes under a thumb that is about to take a session back.
  const [opened, setOpened] = useState<TeachingReviewEntry>();
  const ReviewSheet = useLaterView(loadSheet, opened !== undefined);
  return (
    <>
      {entries.length > 0 && (
        <section className="flex items-center gap-3">
          <h2 className="flex-none font-semibold text-sm">مرور تدریس</h2>
          <div className="chip-row -me-(--gutter) py-1 pe-(--gutter)">
            {entries.map((entry) => (
              <button
                key={entry.subjectId}
                type="button"
                aria-haspopup="dialog"
                onClick={() => setOpened(entry)}
                className="chip press touch-area flex-none"
              >
                <Check aria-hidden className="size-4 text-success" />
                {entry.subjectName}
                {entry.sessions.length > 1 && (
                  <span className="text-muted-foreground">{toPersianDigits(entry.sessions.length)} جلسه</span>
                )}
              </button>
            ))}
          </div>
        </section>
      )}
      {ReviewSheet && (
        <ReviewSheet
          entry={opened}
          isUndoing={isUndoing}
          onClose={() => setOpened(undefined)}
          onUndo={(session) => {
            setOpened(undefined);
            onUndo(session);
          }}
        />
      )}
    </>
  );
}
