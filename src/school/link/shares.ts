import { createListeners } from "@/platform/listeners";
import { withLock } from "@/platform/locks";
import { browserStorage } from "@/platform/storage";
import { shareRunning } from "@/shell/server/share-running";
import { now } from "@/store/core/ids";
import { isRecord } from "@/store/rules/untrusted";
import type { SchoolShare } from "./school-answers";
import {
  NO_CATEGORIES,
  type SchoolErrorCode,
  type ShareCategory,
  type ShareScope,
  schoolOfferApi,
} from "./school-offer-api";

/** Waits for a connection. */
interface PendingShare extends ShareScope {
  at: string;
  /** Of the share that the teacher saw when she chose. */
  updatedAt: string | null;
}

/** Replaced with every change, never changed itself. */
export interface SharesState {
  /** By link id; undefined before the first answer of the server. */
  server: ReadonlyMap<string, SchoolShare> | undefined;
  /** By link id. */
  pending: ReadonlyMap<string, PendingShare>;
}

export type ShareOutcome =
  { kind: "saved"; share: SchoolShare } | { kind: "pending" } | { kind: "error"; error: SchoolErrorCode };

const PENDING_KEY = "dorvik-m5-share-pending";
const CATEGORIES = ["behavior", "behaviorReason", "meetings", "notes"] as const;

let state: SharesState = { server: undefined, pending: readPending() };
const listeners = createListeners();

export function getSharesState(): SharesState {
  return state;
}

export const subscribeShares = listeners.add;

/** Loads what the schools may see, then sends the choices that wait. Gives the code when the loading has failed. */
export async function refreshShares(): Promise<SchoolErrorCode | undefined> {
  // Another window may have added to what waits, and the server may not answer.
  replaceState({ ...state, pending: new Map([...state.pending, ...readPending()]) });
  const error = await loadTogether();
  if (!error) await sendTogether();
  return error;
}

/** Never rejects. */
export async function flushPendingShares(): Promise<void> {
  if (readPending().size) await refreshShares();
}

export function chooseShare(linkId: string, choice: ShareScope): Promise<ShareOutcome> {
  return inTurn(() => send(linkId, choice));
}

/** Whether the server tells the categories apart. */
export function categoriesKnown({ server }: SharesState): boolean {
  return [...(server?.values() ?? [])].some(({ categories }) => categories);
}

/** What the school sees now. A link that the server doesn't list shares nothing. */
export function serverScopeOf(state: SharesState, linkId: string): ShareScope {
  const share = state.server?.get(linkId);
  const categories = share ? share.categories : categoriesKnown(state) && NO_CATEGORIES;
  return {
    aggregate: share?.aggregate ?? false,
    detail: share?.detail ?? false,
    ...(categories && { categories }),
  };
}

/** A category counts only together with the details of each student. */
export function categoryOn(scope: ShareScope, category: ShareCategory): boolean {
  return scope.detail && scope.categories?.[category] === true;
}

/** An earlier choice must never reach the server after a later one, from whatever tab. */
const inTurn = <Result>(task: () => Promise<Result>) => withLock("dorvik-school-shares", task);

async function loadShares(): Promise<SchoolErrorCode | undefined> {
  const before = state.server;
  const result = await schoolOfferApi.shares();
  if (!result.ok) return result.error;
  // A choice that was stored meanwhile may be missing in this list.
  if (state.server !== before) return loadShares();
  replaceState({
    server: new Map(result.data.map((share) => [share.linkId, share])),
    pending: readPending(),
  });
  return undefined;
}

/** Each on its own: whoever asks while choices are being sent gets a new list. */
const loadTogether = shareRunning(loadShares);
const sendTogether = shareRunning(sendPending);

async function sendPending(): Promise<void> {
  await inTurn(async () =>
    changePending((pending) => {
      for (const [linkId, choice] of pending) pending.set(linkId, withoutRevoked(linkId, choice));
    }),
  );
  for (const linkId of readPending().keys()) {
    const outcome = await inTurn(async () => {
      // Read again: she may have chosen anew, here or in another tab.
      const choice = readPending().get(linkId);
      return choice && send(linkId, choice);
    });
    if (outcome?.kind === "pending") return;
  }
}

/** What she has changed on another device since counts more: the waiting choice turns nothing on that is off there. */
function withoutRevoked(linkId: string, choice: PendingShare): PendingShare {
  const share = state.server?.get(linkId);
  if (!share || share.updatedAt === choice.updatedAt) return choice;
  const categories = { ...NO_CATEGORIES };
  for (const category of CATEGORIES) {
    categories[category] = categoryOn(choice, category) && categoryOn(share, category);
  }
  return {
    aggregate: choice.aggregate && share.aggregate,
    detail: choice.detail && share.detail,
    categories,
    at: choice.at,
    updatedAt: share.updatedAt,
  };
}

async function send(linkId: string, { aggregate, detail, categories }: ShareScope): Promise<ShareOutcome> {
  const choice: ShareScope = { aggregate, detail, ...(categories && { categories }) };
  const result = await schoolOfferApi.setShare(linkId, choice);
  if (result.ok) {
    const share = result.data;
    changePending((pending) => pending.delete(linkId), new Map(state.server).set(linkId, share));
    return { kind: "saved", share };
  }
  const { error } = result;
  if (error === "offline") {
    changePending((pending) => {
      const seen = state.server ? state.server.get(linkId) : pending.get(linkId);
      pending.set(linkId, { ...choice, at: now(), updatedAt: seen?.updatedAt ?? null });
    });
    return { kind: "pending" };
  }
  if (error === "link_not_found") changePending((pending) => pending.delete(linkId));
  return { kind: "error", error };
}

/** From what is stored, for another tab may have added to it. */
function changePending(change: (pending: Map<string, PendingShare>) => void, server = state.server): void {
  const pending = readPending();
  change(pending);
  if (pending.size) browserStorage.writeJson(PENDING_KEY, Object.fromEntries(pending));
  else browserStorage.remove(PENDING_KEY);
  replaceState({ server, pending });
}

function replaceState(next: SharesState): void {
  state = next;
  listeners.tell();
}

function readPending(): Map<string, PendingShare> {
  const stored = browserStorage.readJson(PENDING_KEY);
  const pending = new Map<string, PendingShare>();
  for (const [linkId, choice] of Object.entries(isRecord(stored) ? stored : {})) {
    if (!isRecord(choice)) continue;
    const { aggregate, detail, categories, at, updatedAt } = choice;
    const chosen = { ...NO_CATEGORIES };
    for (const category of CATEGORIES) {
      chosen[category] = isRecord(categories) && categories[category] === true;
    }
    pending.set(linkId, {
      aggregate: aggregate === true,
      detail: detail === true,
      ...(isRecord(categories) && { categories: chosen }),
      at: typeof at === "string" ? at : "",
      updatedAt: typeof updatedAt === "string" ? updatedAt : null,
    });
  }
  return pending;
}
