import type { SkipKind } from "@/store/core/records";

/** Lesson content ids by what the teacher decided about them. */
export interface SkipSets {
  /** Postponed, still to be taught. */
  deferred: Set<string>;
  dropped: Set<string>;
  taughtAlready: Set<string>;
  /** Dropped or already taught: no longer pending. */
  excluded: Set<string>;
}

/** Expects live rows; one without a kind counts as deferred. */
export function classifySkips(rows: readonly { lessonContentId: string; kind?: SkipKind }[]): SkipSets {
  const deferred = new Set<string>();
  const dropped = new Set<string>();
  const taughtAlready = new Set<string>();
  for (const { kind, lessonContentId } of rows) {
    const set = kind === "dropped" ? dropped : kind === "taught_already" ? taughtAlready : deferred;
    set.add(lessonContentId);
  }
  return { deferred, dropped, taughtAlready, excluded: new Set([...dropped, ...taughtAlready]) };
}
