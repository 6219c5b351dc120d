import { currentTime } from "@/platform/clock";

/** What a teacher has done to one thing, on whichever device: every text is written once. */
interface Deed {
  /** Null for a deletion, and for a topic that became the official one again. */
  text: string | null;
  time: number;
}

/** The server learns how wrong a clock is only as exactly as a slow network tells. */
const TOO_CLOSE_MS = 300_000;

/** Remembers every edit, to tell afterwards whether a word was lost. */
export class History {
  readonly #deeds = new Map<string, Deed[]>();
  /** Texts that a restored backup has brought back. */
  readonly #restored = new Set<string>();
  /** Things of which a restored backup has taken away a state that nobody else knew. */
  readonly #given = new Set<string>();
  #count = 0;
  latest = "";

  write(thing: string): string {
    const text = `${++this.#count}`;
    this.#note(thing, text);
    return text;
  }

  delete(thing: string): void {
    this.#note(thing, null);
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
    mustHold: (thing: string, isDeletion: boolean) => boolean,
  ): string[] {
    const losses: string[] = [];
    for (const [thing, deeds] of this.#deeds) {
      // Results go with their exam.
      const [table, examId] = thing.split(" ");
      const isHidden = table === "examResults" && !standing.has(`exams ${examId}`);
      const text = standing.get(thing);
      const last = deeds.at(-1);
      if (!last || isHidden || this.#given.has(thing) || (text && this.#restored.has(text))) continue;

      const wasDeleted = deeds.some((deed) => deed.text === null);
      if (text === undefined && !wasDeleted) losses.push(`${thing} is gone, though nobody has deleted it`);
      // A text that she hasn't written is the one from before her first edit.
      const deed = deeds.findLast((candidate) => candidate.text === (text ?? null));
      const isLast = deed ? last.time - deed.time < TOO_CLOSE_MS : last.text === null;
      if (!isLast && mustHold(thing, last.text === null))
        losses.push(`${thing} is "${text}", though it was made "${last.text}" later`);
    }
    return losses;
  }

  #note(thing: string, text: string | null): void {
    const deed = { text, time: currentTime().getTime() };
    this.latest = `${thing}: ${text}`;
    const deeds = this.#deeds.get(thing);
    if (deeds) deeds.push(deed);
    else this.#deeds.set(thing, [deed]);
  }
}
