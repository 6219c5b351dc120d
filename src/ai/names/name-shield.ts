import { KNOWN_NAMES } from "./given-names";
import { joinedWords, normalizeForNames } from "./normalize-names";

/** Before a name they tell of a figure of religion, history or literature, never of a child. */
const HONORIFICS = new Set(
  joinedWords("امام حضرت پیامبر رسول بی‌بی شهید سوره سوره‌ی قرآن عید استاد شیخ خواجه آیت‌الله"),
);
/** As "(ع)" after a name. */
const BLESSINGS = new Set(joinedWords("ع ص س ره عج"));
/** They only begin like a name. */
const NEVER_NAMES = new Set(joinedWords("علی‌رغم علی‌الخصوص علی‌الحساب علی‌ای‌حال"));

interface Word {
  /** What stands between its zero-width non-joiners. */
  parts: string[];
  joined: string;
}

interface Roster {
  pieces: ReadonlySet<string>;
  joined: ReadonlySet<string>;
}

/**
 * Takes out every sentence that names a child who isn't among `names`: models invent some, or remember one of an
 * example. The rest comes back in one line.
 */
export function shieldWithNames(text: string, names: readonly string[]): string {
  const roster = rosterOf(names);
  const sentences = sentencesOf(text);
  const isDropped = sentences.map((sentence) => namesStranger(wordsOf(sentence), roster));
  return sentences
    .filter((sentence, place) => {
      // A label such as "ریاضی:" says nothing without what it announces.
      const isLabel = sentence.trimEnd().endsWith(":");
      return !isDropped[place] && !(isLabel && isDropped[place + 1]);
    })
    .join(" ")
    .replace(/\s{2,}/g, " ")
    .trim();
}

/** A point between two digits belongs to a score; all marks of one end, such as "..." or "؟»", stay together. */
function sentencesOf(text: string): string[] {
  return text.match(/(?:[\d۰-۹٠-٩]\.(?=[\d۰-۹٠-٩])|[^.!؟?:;\n])*(?:[.!؟?:;\n]+[»”")\]،]*)?/g) ?? [];
}

function wordsOf(text: string): Word[] {
  return (normalizeForNames(text).match(/[\p{L}\u200c]+/gu) ?? [])
    .map((word) => word.split("\u200c").filter(Boolean))
    .map((parts) => ({ parts, joined: parts.join("") }));
}

function rosterOf(names: readonly string[]): Roster {
  const words = names.map(wordsOf);
  return {
    pieces: new Set(words.flat().flatMap(({ parts }) => parts)),
    joined: new Set([...words.flat().map(({ joined }) => joined), ...words.map(runTogether)]),
  };
}

function runTogether(words: readonly Word[]): string {
  return words.map(({ joined }) => joined).join("");
}

function namesStranger(words: readonly Word[], roster: Roster): boolean {
  const covered = new Set<Word>();
  for (const start of words.keys()) {
    for (const length of [1, 2, 3]) {
      const run = words.slice(start, start + length);
      if (roster.joined.has(runTogether(run))) for (const word of run) covered.add(word);
    }
  }
  return words.some(
    (word, index) =>
      !covered.has(word) &&
      namesIn(word).some((name) => !roster.pieces.has(name)) &&
      !HONORIFICS.has(words[index - 1]?.joined ?? "") &&
      !BLESSINGS.has(words[index + 1]?.joined ?? ""),
  );
}

function namesIn({ parts, joined }: Word): string[] {
  const [first = "", ...others] = parts;
  if (NEVER_NAMES.has(joined)) return [];
  if (KNOWN_NAMES.has(joined) && (!others.length || parts.some((part) => KNOWN_NAMES.has(part)))) {
    return [joined];
  }
  // "رضای مهربان": the yeh only links the name to the next word.
  const linked = /[او]ی$/.test(first) ? first.slice(0, -1) : "";
  if (!others.length && KNOWN_NAMES.has(linked)) return [linked];
  return KNOWN_NAMES.has(first) ? [first, ...others.filter((part) => KNOWN_NAMES.has(part))] : [];
}
