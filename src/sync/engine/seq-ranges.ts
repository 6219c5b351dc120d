import type { SeqRange, SyncEchoTrack } from "@/store/core/sync-settings";

export function addSeqRanges(ranges: readonly SeqRange[], seqs: readonly number[]): SeqRange[] {
  const sorted = [...ranges, ...seqs.map((seq): SeqRange => [seq, seq])].sort((a, b) => a[0] - b[0]);
  const joined: SeqRange[] = [];
  for (const [from, to] of sorted) {
    const last = joined.at(-1);
    if (last && from <= last[1] + 1) last[1] = Math.max(last[1], to);
    else joined.push([from, to]);
  }
  return joined;
}

/** Where the pull may begin after the initial upload: behind it, when all that the server holds came from this device. */
export function echoCursor(track: SyncEchoTrack | undefined, epoch: number, lastSeq: unknown): number | null {
  if (!track || track.epoch !== epoch || track.tainted) return null;
  if (typeof lastSeq !== "number" || !Number.isInteger(lastSeq) || lastSeq < 1) return null;
  const [range, ...others] = track.ranges;
  return range?.[0] === 1 && range[1] === lastSeq && others.length === 0 ? lastSeq : null;
}
