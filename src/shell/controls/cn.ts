import { type ClassValue, clsx } from "clsx";

const merged = new Map<string, string>();

/** Joins class names. Where two set the same property the later one wins, so a caller can change any control. */
export function cn(...parts: ClassValue[]): string {
  const names = clsx(parts);
  const known = merged.get(names);
  if (known !== undefined) return known;
  const kept = merge(names);
  merged.set(names, kept);
  return kept;
}

/** What else a property replaces: "p" and then "px", say, would leave it to the style sheet which of them wins. */
const REPLACES: Readonly<Record<string, string>> = {
  p: "px py pt pb ps pe",
  px: "ps pe",
  py: "pt pb",
  m: "mx my mt mb ms me",
  mx: "ms me",
  my: "mt mb",
  size: "w h tall",
  h: "tall",
  "min-h": "tall",
  gap: "gap-x gap-y",
  overflow: "overflow-x overflow-y",
  "text size": "leading",
  "border width": "border-x border-y border-t border-b border-s border-e",
};

function merge(names: string): string {
  const taken = new Set<string>();
  const isWanted = (name: string) => {
    // The last part without a colon; only brackets at its end may hold one.
    const [own = ""] = /[^:[(]+(\([^)]*\)|\[[^\]]*\])?$/.exec(name) ?? [];
    const property = propertyOf(own);
    if (!property) return true;
    const variants = name.slice(0, -own.length);
    if (taken.has(variants + property)) return false;
    for (const each of [property, ...(REPLACES[property]?.split(" ") ?? [])]) taken.add(variants + each);
    return true;
  };
  return names.split(" ").reverse().filter(isWanted).reverse().join(" ");
}

const WITH_VALUE =
  /^-?((?:min-|max-)?[hw]|size|tall|[pm][xytbse]?|gap(?:-[xy])?|overflow(?:-[xy])?|top|bottom|start|end|z|grid-cols|rounded|shadow|leading|font|opacity|items|justify)-(?:[^-]+$|[[(])/;

/** Undefined for a class that needs no care. */
function propertyOf(name: string): string | undefined {
  if (/^(block|contents|flex|grid|hidden|inline(-\w+)?)$/.test(name)) return "display";
  if (/^(static|relative|absolute|fixed|sticky)$/.test(name)) return "position";
  if (/^flex-(\d|none|auto|\[)/.test(name)) return "flex";
  if (/^text-(\d?xs|sm|base|lg|\d?xl)$/.test(name)) return "text size";
  if (/^text-(start|center|end|left|right)$/.test(name)) return "text align";
  if (/^border(-\d)?$/.test(name)) return "border width";
  if (/^border-[xytbse]$/.test(name)) return name;
  if (
    /^(text-(balance|nowrap)|border-(dashed|solid|separate|spacing)|outline-(\d|none|offset)|bg-(\(image|linear)|font-mono)/.test(
      name,
    )
  ) {
    return undefined;
  }
  return WITH_VALUE.exec(name)?.[1] ?? /^(bg|border|outline|text)-/.exec(name)?.[1];
}
