/** What a teacher has done to one thing, on whichever device: every text is written once. */
interface Deed {
  text: string | null;
  /** What stood there as she did it. */
  seen: string | undefined;
}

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
    this.#note(thing, { text, seen });
    return text;
  }

  delete(thing: string, seen: string | undefined): void {
    this.#note(thing, { text: null, seen });
  }

  /** Back to the official text. Where the server has lost its own since, it can't tell that from never having had one. */
  revert(thing: string): void {
    this.#note(thing, { text: null, seen: undefined });
  }

  restore(texts: Iterable<string>): void {
    for (const text of texts) this.#restored.add(text);
  }

  giveUp(thing: string): void {
    this.#given.add(thing);
  }

  /**
   * A sentence for each thing whose last state is none that the teacher can expect. What she has replaced must stay
   * replaced wherever `mustHold` says so.
   */
  findLosses(
    standing: ReadonlyMap<string, string>,
    mustHold: (thing: string, isDeletion: boolean) => boolean,
  ): string[] {
    const losses: string[] = [];
    for (const [thing, deeds] of this.#deeds) {
      if (this.#given.has(thing)) continue;
      const text = standing.get(thing);
      const wasDeleted = deeds.some((deed) => deed.text === null);
      if (text === undefined) {
        // Results go with their exam.
        const [table, examId] = thing.split(" ");
        const isHidden = table === "examResults" && !standing.has(`exams ${examId}`);
        if (!wasDeleted && !isHidden) losses.push(`${thing} is gone, though nobody has deleted it`);
        continue;
      }
      // A text that she hasn't written is the one from before her first edit, and comes back only if she wants it.
      const isHers = deeds.some((deed) => deed.text === text);
      if (this.#restored.has(text) || (!isHers && wasDeleted)) continue;
      const later = deeds.find(
        (deed) => (!isHers || deed.seen === text) && mustHold(thing, deed.text === null),
      );
      if (later) losses.push(`${thing} is "${text}" again, after it was made "${later.text}"`);
    }
    return losses;
  }

  #note(thing: string, deed: Deed): void {
    this.latest = `${thing}: ${deed.seen} → ${deed.text}`;
    const deeds = this.#deeds.get(thing);
    if (deeds) deeds.push(deed);
    else this.#deeds.set(thing, [deed]);
  }
}
