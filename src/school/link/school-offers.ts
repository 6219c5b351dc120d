import { currentTime } from "@/platform/clock";
import { createListeners } from "@/platform/listeners";
import { shareRunning } from "@/shell/server/share-running";
import { subscribeRoundSettled } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import { readSettingsRow } from "@/store/core/settings-row";
import type { AcceptOutcome } from "./accept-offer";
import { linkedClassrooms } from "./linked-classrooms";
import { readPending, removePending } from "./pending-accept";
import type { SchoolOffer } from "./school-answers";
import { type SchoolErrorCode, schoolOfferApi } from "./school-offer-api";

export interface SchoolOffersState {
  /** Open ones, and those whose acceptance this device hasn't finished. */
  offers: readonly SchoolOffer[];
  /** The server has answered at least once. */
  isLoaded: boolean;
  /** Of the last load, if it has failed. */
  error: SchoolErrorCode | null;
}

const MIN_GAP_MS = 300_000;
const NOTHING: SchoolOffersState = { offers: [], isLoaded: false, error: null };

let state = NOTHING;
let lastSuccess = 0;
let lastPhone: string | undefined;
let isFollowingRounds = false;
const listeners = createListeners();

function patch(fields: Partial<SchoolOffersState>): void {
  state = { ...state, ...fields };
  listeners.tell();
}

/** The next round does it when its script can't be had. */
async function followChanges(): Promise<void> {
  const module = await import("./school-changes").catch(() => undefined);
  await module?.runSchoolChanges();
}

let lastAsked = 0;
let lastShown = 0;

async function load(): Promise<void> {
  const turn = ++lastAsked;
  void followChanges();
  const result = await schoolOfferApi.offers();
  // A slow answer from before knows less than the one that is shown.
  if (turn < lastShown) return;
  lastShown = turn;
  if (result.ok) {
    lastSuccess = currentTime().getTime();
    const offers = result.data.filter(({ status, offerId }) => status === "pending" || readPending(offerId));
    patch({ offers, isLoaded: true, error: null });
    await forgetTries(result.data).catch(() => undefined);
  } else if (result.error === "not_found") patch({ offers: [], isLoaded: true, error: null });
  else patch({ error: result.error });
}

/**
 * A class that stands here, but isn't this device's to bring in, has come from another one. What was only tried here
 * would be taken for half done once that device is signed out.
 */
async function forgetTries(listed: readonly SchoolOffer[]): Promise<void> {
  const ours = new Set(listed.map(({ offerId }) => offerId));
  for (const { link } of await linkedClassrooms()) {
    if (!ours.has(link.assignmentId)) removePending(link.assignmentId);
  }
}

const loadShared = shareRunning(load);

/** The offers that wait for the teacher. As soon as a screen follows them, the schools' changes come with every round of synchronisation. */
export const schoolOffersStore = {
  get: () => state,

  subscribe(listener: () => void): () => void {
    if (!isFollowingRounds) {
      isFollowingRounds = true;
      subscribeRoundSettled(() => {
        void followChanges();
        void schoolOffersStore.refresh();
      });
    }
    return listeners.add(listener);
  },

  /** Never rejects. By force it asks anew, for what runs already may have been answered before the teacher's last step. */
  async refresh(force = false): Promise<void> {
    const settings = await readSettingsRow(db).catch(() => null);
    // Schools offer their classes to a number: what was answered before this one was bound says nothing.
    if (settings?.phone !== lastPhone) lastSuccess = 0;
    lastPhone = settings?.phone;
    const isFresh = Math.abs(currentTime().getTime() - lastSuccess) < MIN_GAP_MS;
    if (force) await load();
    else if (!isFresh) await loadShared();
  },

  async resume(offer: SchoolOffer): Promise<AcceptOutcome | null> {
    return (await import("./accept-offer")).resumeIfPending(offer);
  },
};
