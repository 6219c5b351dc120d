import { chapterName } from "@/store/rules/chapter-name";

interface ChapterChipsProps {
  chapters: readonly number[];
  /** Undefined for all of them. */
  value: number | undefined;
  allLabel: string;
  onChange: (chapter: number | undefined) => void;
}

/** Narrows a list to one chapter, where there are several. */
export function ChapterChips({ chapters, value, allLabel, onChange }: ChapterChipsProps) {
  if (chapters.length < 2) return null;
  return (
    <div className="chip-row -mx-(--gutter) overscroll-x-contain px-(--gutter) py-1">
      {[undefined, ...chapters].map((chapter) => (
        <button
          key={chapter ?? "all"}
          type="button"
          aria-pressed={chapter === value}
          onClick={() => onChange(chapter)}
          className="chip press touch-area flex-none"
        >
          {chapter === undefined ? allLabel : chapterName(chapter)}
        </button>
      ))}
    </div>
  );
}
