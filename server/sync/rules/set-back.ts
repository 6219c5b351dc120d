import { isRecord } from "@/store/rules/untrusted";
import type { Account } from "./account";

/** More than an account is given between two copies of the database. */
export const NUMBERS_SKIPPED = 1_000_000;

/** From there an account goes on whose data were set back to a copy: no number that a device knows may come again. */
export function seqAfterSetBack(known: number, now: number): number {
  return Math.max(known + NUMBERS_SKIPPED, Math.floor(now / 1000));
}

/**
 * A batch from a device that knows of a number which the account hasn't given yet, by what it has pulled (`cursor`) or
 * edits, proves that the account was set back. Then the numbers go on behind all that were lost, or what is stored now
 * would look as if other devices had seen it.
 */
export function skipLostNumbers(
  account: Pick<Account, "seq">,
  changes: readonly unknown[],
  now: number,
  cursor = 0,
): boolean {
  const bases = changes.map((change) => (isRecord(change) ? change.baseSeq : 0));
  const known = Math.max(cursor, ...bases.filter((base) => Number.isSafeInteger(base)).map(Number));
  if (known <= account.seq) return false;
  account.seq = seqAfterSetBack(known, now);
  return true;
}
