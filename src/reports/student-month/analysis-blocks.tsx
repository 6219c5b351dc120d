import type { AnalysisBlock, AnalysisKey } from "@/ai/prompts/monthly-analysis";
import { cn } from "@/shell/controls/cn";

const ANALYSIS_SECTION_TONE: Readonly<Record<AnalysisKey, string>> = {
  strengths: "text-success-foreground",
  needs: "text-warning-foreground",
  trend: "text-info-foreground",
  suggestions: "text-primary-ink",
  parents: "text-foreground",
};

/** A text that isn't made of sections, because the teacher wrote her own, stands as it is. */
export function AnalysisBlocks({ text, blocks }: { text: string; blocks: readonly AnalysisBlock[] | null }) {
  if (!blocks) return <p className="wrap-anywhere whitespace-pre-line">{text}</p>;
  return blocks.map(({ key, heading, bullets, items }, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: an edited text may have a section twice, and none has a state.
    <div key={index} className="wrap-anywhere grid gap-1">
      <h3 className={cn("font-bold", ANALYSIS_SECTION_TONE[key])}>{heading}</h3>
      {bullets ? (
        <ul className="grid list-disc gap-1 ps-5 marker:text-muted-foreground">
          {items.map((item, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same.
            <li key={place}>{item}</li>
          ))}
        </ul>
      ) : (
        <p>{items.join(" ")}</p>
      )}
    </div>
  ));
}
