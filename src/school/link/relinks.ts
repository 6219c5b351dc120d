import { withLock } from "@/platform/locks";
import { browserStorage } from "@/platform/storage";
import { db } from "@/store/core/db";
import { isRecord } from "@/store/rules/untrusted";
import { isPair } from "./pending-accept";
import { type SchoolErrorCode, type StudentPair, schoolOfferApi } from "./school-offer-api";

type RelinkOutcome = "sent" | "pending" | { error: SchoolErrorCode };

/** After these the same pairs may well be taken later. */
const PASSING: readonly SchoolErrorCode[] = ["offline", "rate_limited", "unknown"];

const pendingKey = () => `dorvik-fx1-relink-pending:${db.name}`;

/** One after the other, in all tabs: an earlier pair must not replace a later one. */
const inTurn = <Result>(task: () => Promise<Result>) => withLock("dorvik-school-relinks", task);

/**
 * Tells the school's side that another row of the teacher stands for a student now. What can't be sent waits for
 * `flushPendingRelinks`; `againAfterPush` sends it once more, when the server knows the new row.
 */
export async function sendRelinks(
  linkId: string,
  pairs: readonly StudentPair[],
  options: { againAfterPush?: boolean } = {},
): Promise<RelinkOutcome> {
  return pairs.length ? inTurn(() => send(linkId, pairs, options.againAfterPush)) : "sent";
}

export async function flushPendingRelinks(): Promise<void> {
  for (const linkId of readPending().keys()) await inTurn(() => send(linkId, []));
}

async function send(
  linkId: string,
  pairs: readonly StudentPair[],
  againAfterPush = false,
): Promise<RelinkOutcome> {
  const merged = new Map(
    [...(readPending().get(linkId) ?? []), ...pairs].map((pair) => [pair.orgStudentId, pair]),
  );
  const all = [...merged.values()];
  if (!all.length) return "sent";
  // On a stalled network the page may be closed before the answer.
  writePending(linkId, all);
  const result = await schoolOfferApi.relink(linkId, all);
  const isPassing = !result.ok && PASSING.includes(result.error);
  if (!isPassing && !(result.ok && againAfterPush)) writePending(linkId, []);
  if (result.ok) return "sent";
  return isPassing ? "pending" : { error: result.error };
}

function readPending(): Map<string, StudentPair[]> {
  const stored = browserStorage.readJson(pendingKey());
  return new Map(
    Object.entries(isRecord(stored) ? stored : {}).map(([linkId, pairs]) => [
      linkId,
      Array.isArray(pairs) ? pairs.filter(isPair) : [],
    ]),
  );
}

function writePending(linkId: string, pairs: readonly StudentPair[]): void {
  const pending: Record<string, readonly StudentPair[]> = Object.fromEntries(readPending());
  if (pairs.length) pending[linkId] = pairs;
  else delete pending[linkId];
  if (Object.keys(pending).length) browserStorage.writeJson(pendingKey(), pending);
  else browserStorage.remove(pendingKey());
}
