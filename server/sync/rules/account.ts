import type { Standing, StoredRow } from "./stored-rows";

/** An account's data, as far as a batch names them. */
export interface Account {
  /** The last number given; every stored change takes the next. */
  seq: number;
  /** By `rowKey`. A change replaces a row and never alters it. */
  rows: Map<string, StoredRow>;
}

export const rowKey = (entity: string, id: string) => `${entity} ${id}`;

/** What a device says about a change: the sequence that it had seen, and the edit time by the server's clock. */
export interface Sent {
  baseSeq: number;
  t: number;
}

/** Whoever had seen the stored state replaces it. Between two who didn't know of each other the later edit stands. */
export function replaces(sent: Sent, stored: Standing, account: Account): boolean {
  return hasSeen(sent, stored, account) || sent.t > stored.t;
}

export function hasSeen({ baseSeq }: Pick<Sent, "baseSeq">, { s }: Standing, account: Account): boolean {
  return s <= baseSeq && baseSeq <= account.seq;
}
