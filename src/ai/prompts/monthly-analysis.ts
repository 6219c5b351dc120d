import { toPersianLetters } from "@/store/rules/persian-letters";

export type AnalysisKey = "strengths" | "needs" | "trend" | "suggestions" | "parents";

export type AnalysisSections = { [Key in AnalysisKey]?: string[] };

/** A section as it is shown. */
export interface AnalysisBlock {
  key: AnalysisKey;
  heading: string;
  /** Whether its items stand as a list. */
  bullets: boolean;
  items: string[];
}

export class AnalysisFormatError extends Error {
  override readonly name = "AnalysisFormatError";
}

export const ANALYSIS_ORDER: readonly AnalysisKey[] = [
  "strengths",
  "needs",
  "trend",
  "suggestions",
  "parents",
];

export const ANALYSIS_HEADINGS: Readonly<Record<AnalysisKey, string>> = {
  strengths: "نقاط قوت",
  needs: "نیاز به کار",
  trend: "روند",
  suggestions: "پیشنهاد",
  parents: "برای اولیا",
};

const BULLETED: ReadonlySet<AnalysisKey> = new Set(["strengths", "needs", "suggestions"]);

const KEY_OF_HEADING = new Map<string, AnalysisKey>([
  ...ANALYSIS_ORDER.map((key) => [ANALYSIS_HEADINGS[key], key] as const),
  ["پیشنهادها", "suggestions"],
  ["پیشنهادات", "suggestions"],
  ["نکته های قوت", "strengths"],
]);

/** A sentence that goes on after these was cut off. */
const CUT_OFF = /(?:[،,:؛;\-–—]|\s(?:و|که|تا|با|به|از|در|برای))$/;

/** Reads a reply. Throws an `AnalysisFormatError` where a section is missing or the end was cut off. */
export function parseAnalysis(text: string, { parentNote }: { parentNote?: boolean }): AnalysisSections {
  const sections: AnalysisSections = {};
  for (const { key, items } of blocksOf(text)) {
    if (key && (key !== "parents" || parentNote)) sections[key] = [...(sections[key] ?? []), ...items];
  }
  let last = "";
  for (const key of ANALYSIS_ORDER) {
    if (key === "parents" && !parentNote) continue;
    const item = sections[key]?.at(-1);
    if (!item) throw new AnalysisFormatError(`بخش «${ANALYSIS_HEADINGS[key]}» نیست`);
    last = item;
  }
  if (CUT_OFF.test(last)) throw new AnalysisFormatError("پایان پاسخ نیمه‌مانده است");
  return sections;
}

/** The text that is stored. */
export function formatAnalysis(sections: AnalysisSections): string {
  return ANALYSIS_ORDER.flatMap((key) => {
    const items = sections[key]?.filter((item) => item.trim()) ?? [];
    if (!items.length) return [];
    return [`${ANALYSIS_HEADINGS[key]}:`, ...items.map((item) => (BULLETED.has(key) ? `- ${item}` : item))];
  }).join("\n");
}

/** Reads a stored text. Null for one that isn't made of these sections, which is shown as it stands. */
export function splitAnalysis(text: string): AnalysisBlock[] | null {
  const blocks: AnalysisBlock[] = [];
  for (const { key, items } of blocksOf(text)) {
    if (!key) return null;
    blocks.push({ key, heading: ANALYSIS_HEADINGS[key], bullets: BULLETED.has(key), items });
  }
  return blocks.length ? blocks : null;
}

/** What stands before the first heading comes without a key. */
function blocksOf(text: string): { key: AnalysisKey | undefined; items: string[] }[] {
  const blocks: { key: AnalysisKey | undefined; items: string[] }[] = [];
  for (const line of text.split("\n").map((each) => each.trim())) {
    if (!line) continue;
    const opening = readHeading(line);
    if (opening || !blocks.length) blocks.push({ key: opening?.key, items: [] });
    const item = cleanItem(opening ? opening.rest : line);
    if (item) blocks.at(-1)?.items.push(item);
  }
  return blocks;
}

/** "روند:", "## **روند**" or "روند: بهتر از ماه قبل" */
function readHeading(line: string): { key: AnalysisKey; rest: string } | undefined {
  const [, label, rest = ""] = /^[\s#*_>]*([^:：*#]{2,30})[\s*_]*[:：][\s*_]*(.*)$/.exec(line) ?? [];
  const labelKey = label && keyOf(label);
  if (labelKey) return { key: labelKey, rest };
  const key = keyOf(line);
  return key && { key, rest: "" };
}

function keyOf(heading: string): AnalysisKey | undefined {
  const name = toPersianLetters(heading)
    .replace(/^[\s#*_>]+|[\s*_:：]+$/g, "")
    .replace(/[\s\u200c\u200e\u200f\u202a-\u202e\u2066-\u2069]+/g, " ");
  return KEY_OF_HEADING.get(name.trim());
}

function cleanItem(text: string): string {
  return text
    .replace(/^\s*(?:[-–—•*▪●◦]|[\d۰-۹٠-٩]+[.)])\s+/, "")
    .replaceAll("**", "")
    .replace(/^[_#>\s]+|[_\s]+$/g, "");
}
