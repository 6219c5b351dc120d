import { currentTime } from "@/platform/clock";

/** What a teacher has done to one thing, on whichever device: every text is written once. */
export interface Deed {
  /** Null for a deletion, and for a topic that became the official one again. */
  text: string | null;
  /** What stood there as she did it. */
  seen: string | undefined;
  time: number;
}

/** The server learns how wrong a clock is only as exactly as a slow network tells. */
export const TOO_CLOSE_MS = 300_000;

/** Remembers every edit, to tell afterwards whether a word was lost. */
export class History {
  readonly #deeds = new Map<string, Deed[]>();
  /** Texts that a restored backup has brought back. */
  readonly #restored = new Set<string>();
  /** Things of which a restored backup has taken away a state that nobody else knew. */
  readonly #given = new Set<string>();
  #count = 0;
  latest = "";

  write(thing: string, seen: string | undefined): string {
    const text = `${++this.#count}`;
    this.#note(thing, text, seen);
    return text;
  }

  delete(thing: string, seen: string | undefined): void {
    this.#note(thing, null, seen);
  }

  restore(texts: Iterable<string>): void {
    for (const text of texts) this.#restored.add(text);
  }

  giveUp(thing: string): void {
    this.#given.add(thing);
  }

  /**
   * A sentence for each thing whose last state is none that the teacher can expect. Wherever `mustHold` says so,
   * that is the one that she has made last.
   */
  findLosses(
    standing: ReadonlyMap<string, string>,
    mustHold: (thing: string, deed: Deed) => boolean,
  ): string[] {
    const losses: string[] = [];
    for (const [thing, deeds] of this.#deeds) {
      // Results go with their exam.
      const [table, examId] = thing.split(" ");
      const isHidden = table === "examResults" && !standing.has(`exams ${examId}`);
      const text = standing.get(thing);
      if (isHidden || this.#given.has(thing) || (text && this.#restored.has(text))) continue;

      const wasDeleted = deeds.some((deed) => deed.text === null);
      if (text === undefined && !wasDeleted) losses.push(`${thing} is gone, though nobody has deleted it`);
      const better = table === "lessonContent" ? replacing(deeds, text) : laterThan(deeds, text);
      if (better && mustHold(thing, better))
        losses.push(`${thing} is "${text}", though it was made "${better.text}"`);
    }
    return losses;
  }

  #note(thing: string, text: string | null, seen: string | undefined): void {
    const deed = { text, seen, time: currentTime().getTime() };
    this.latest = `${thing}: ${seen} → ${text}`;
    const deeds = this.#deeds.get(thing);
    if (deeds) deeds.push(deed);
    else this.#deeds.set(thing, [deed]);
  }
}

/** The last deed, unless it is the one that stands, or too close to it. */
function laterThan(deeds: readonly Deed[], text: string | undefined): Deed | undefined {
  const last = deeds.at(-1);
  // A deletion needn't take along a text that was never seen where anything was replaced.
  if (last?.text === null && text !== undefined && !deeds.some(({ seen }) => seen === text)) return undefined;
  // A text that she hasn't written is the one from before her first edit.
  const standing = deeds.filter((deed) => deed.text === (text ?? null)).at(-1);
  return last && last.time - (standing?.time ?? 0) >= TOO_CLOSE_MS ? last : undefined;
}

/**
 * A topic's text and its place share one time on a device, so of two texts that don't know of each other either may
 * stand. But none may come back that she has seen and replaced.
 */
function replacing(deeds: readonly Deed[], text: string | undefined): Deed | undefined {
  const isHers = deeds.some((deed) => deed.text === text);
  if (!isHers && deeds.some((deed) => deed.text === null)) return undefined;
  return deeds.find((deed) => !isHers || deed.seen === text);
}
