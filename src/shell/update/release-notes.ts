export type ChangeKind = "new" | "fix" | "improve" | "secure" | "note";

export interface ReleaseNotes {
  headline?: string;
  items: { kind: ChangeKind; text: string }[];
  /** The whole text, for notes that are no list. */
  fallback: string;
}

const MARKS: [mark: string, kind: ChangeKind][] = [
  ["✨", "new"],
  ["🛠\uFE0F", "fix"],
  ["🛠", "fix"],
  ["🐛", "fix"],
  ["⚡", "improve"],
  ["🔒", "secure"],
];

const BULLET = /^[-•*](\s+|$)/;

/** One line is one change when it begins with a bullet; the first other line is the list's headline. */
export function parseReleaseNotes(text: string | null | undefined): ReleaseNotes | null {
  // Servers may leave out what they have no word on.
  if (typeof text !== "string") return null;
  const lines = text
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter(Boolean);
  const bullets = lines.filter((line) => BULLET.test(line));
  const headline = bullets.length > 0 ? lines.find((line) => !BULLET.test(line)) : undefined;
  return {
    ...(headline && { headline }),
    items: bullets
      .map((line) => parseChange(line.replace(BULLET, "")))
      .filter((change) => change.text !== ""),
    fallback: text.trim(),
  };
}

function parseChange(text: string): { kind: ChangeKind; text: string } {
  const [mark, kind] = MARKS.find(([sign]) => text.startsWith(sign)) ?? ["", "note" as const];
  return { kind, text: text.slice(mark.length).trim() };
}
