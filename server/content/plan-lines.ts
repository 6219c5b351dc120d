import { normalizeTopicSearch } from "@/content/model/topic-search";
import { toLatinDigits } from "@/store/rules/digits";

export interface Line {
  number: number;
  text: string;
}

/** What stands under a heading, up to the next of its kind. */
export interface Block {
  head: Line;
  lines: Line[];
}

export type Refuse = (line: Line, message: string) => void;

/** A labelled value: the rest of its line, or what stands under its heading. */
export interface Entry {
  line: Line;
  label: string;
  text: string;
  lines: Line[];
}

export interface Known<Values> {
  label: string;
  /** Its part of the values; whatever it refuses may be left out. */
  read(entry: Entry, refuse: Refuse): Partial<Values>;
  isRequired?: boolean;
}

/**
 * Editors of Persian text put invisible marks around lines and Latin words, to turn their direction. Those around a
 * formula, U+2066 and U+2069, stay: without them teachers would read it from its end.
 */
const BLANKS_AROUND =
  /^[\s\u200e\u200f\u202a-\u202e\u2067\u2068]+|(?:[\s\u200e\u200f\u202a-\u202e]|(?<!\u2066[^\u2069]*)\u2069)+$/g;

export function linesOf(text: string): Line[] {
  return text.split("\n").map((line, index) => ({
    number: index + 1,
    text: line.replace(/\p{Cc}/gu, " ").replace(BLANKS_AROUND, ""),
  }));
}

export function splitAt(mark: "#" | "##" | "###", lines: readonly Line[]) {
  const heading = new RegExp(`^${mark}(?!#)\\s*(.*)$`);
  const before: Line[] = [];
  const blocks: Block[] = [];
  for (const line of lines) {
    const text = heading.exec(line.text)?.[1];
    if (text === undefined) (blocks.at(-1)?.lines ?? before).push(line);
    else blocks.push({ head: { ...line, text }, lines: [] });
  }
  return { before, blocks };
}

/** Reads lines like "label: value". */
export function readFields<Values extends object>(
  lines: readonly Line[],
  known: readonly Known<Values>[],
  owner: Line,
  refuse: Refuse,
) {
  const entries = filled(lines).flatMap((line) => {
    const entry = splitLabel(line);
    if (entry) return [{ ...entry, line, lines: [] }];
    refuse(line, `expected a colon after ${oneOf(known.map(({ label }) => label))}`);
    return [];
  });
  return readEntries(entries, known, owner, refuse);
}

export function splitLabel({ text }: Line): { label: string; text: string } | undefined {
  const [, label, rest = ""] = /^([^:]+):(.*)$/.exec(text) ?? [];
  return label === undefined ? undefined : { label: label.trim(), text: rest.replace(BLANKS_AROUND, "") };
}

/** Reads each entry by its label, and tells on which line each value stands. */
export function readEntries<Values extends object>(
  entries: readonly Entry[],
  known: readonly Known<Values>[],
  owner: Line,
  refuse: Refuse,
) {
  const values: Partial<Values> = {};
  const lineOf = new Map<string, Line>();
  const seen = new Set<Known<Values>>();
  for (const entry of entries) {
    const match = known.find(({ label }) => isSameLabel(label, entry.label));
    if (!match) {
      refuse(
        entry.line,
        `"${entry.label}" is unknown here, expected ${oneOf(known.map(({ label }) => label))}`,
      );
      continue;
    }
    if (seen.has(match)) refuse(entry.line, `"${match.label}" stands here a second time, expected it once`);
    seen.add(match);
    const part = match.read(entry, refuse);
    Object.assign(values, part);
    for (const name of Object.keys(part)) lineOf.set(name, entry.line);
  }
  for (const field of known)
    if (field.isRequired && !seen.has(field)) refuse(owner, `expected a line "${field.label}: …" below`);
  return { values, lineOf };
}

/** The key whose label stands there, in one of the ways that keyboards write it. */
export function keyOf<Key extends string>(labels: Record<Key, string>, keys: readonly Key[], text: string) {
  return keys.find((key) => isSameLabel(labels[key], text));
}

export function labelsOf<Key extends string>(labels: Record<Key, string>, keys: readonly Key[]): string {
  return oneOf(keys.map((key) => withoutBrackets(labels[key])));
}

export function oneOf(names: readonly string[]): string {
  return names.length === 1 ? `"${names[0]}"` : `one of: ${names.join("، ")}`;
}

export function wholeNumber(text: string): number | undefined {
  const digits = toLatinDigits(text.trim());
  return /^\d{1,4}$/.test(digits) ? Number(digits) : undefined;
}

export function filled(lines: readonly Line[]): Line[] {
  return lines.filter(({ text }) => text !== "");
}

/** Line breaks count, for teachers see them. */
export function joined(lines: readonly Line[]): string {
  return lines
    .map(({ text }) => text)
    .join("\n")
    .replace(/\n{3,}/g, "\n\n")
    .trim();
}

export function isSameLabel(a: string, b: string): boolean {
  return normalizeTopicSearch(withoutBrackets(a)) === normalizeTopicSearch(withoutBrackets(b));
}

function withoutBrackets(label: string): string {
  return label.replace(/\(.*\)/, "").trim();
}
