import { TickBox } from "@/shell/controls/tick-box";
import { LEVEL_META } from "@/store/rules/homework-levels";
import type { HomeworkBatchRow } from "../homework-service";
import { HomeworkLevelBadge } from "./homework-level-badge";

interface SuggestionToggleProps {
  entry: HomeworkBatchRow;
  onToggle: () => void;
}

export function SuggestionToggle({ entry, onToggle }: SuggestionToggleProps) {
  const { level, title, selected } = entry;
  return (
    <button
      type="button"
      aria-pressed={selected}
      onClick={onToggle}
      className="option press flex items-start gap-3 px-3.5 py-3 text-start"
    >
      <TickBox isTicked={selected} />
      <span className="grid min-w-0 flex-1 justify-items-start gap-1">
        <span className="flex flex-wrap items-center gap-2">
          <HomeworkLevelBadge level={level} />
          <span className="text-muted-foreground text-xs">{LEVEL_META[level].description}</span>
        </span>
        <span className="wrap-anywhere whitespace-pre-line text-foreground text-sm">{title}</span>
      </span>
    </button>
  );
}
