import { NO_CATEGORIES, type ShareCategory, type ShareScope } from "../../link/school-offer-api";
import { categoriesKnown, type SharesState, serverScopeOf } from "../../link/shares";

export type Categories = Record<ShareCategory, boolean>;

export interface ShownScope extends ShareScope {
  /** Waits for a connection. */
  isPending: boolean;
}

/** What the teacher has chosen, as far as it is known: a choice that waits, else what the server says. */
export function shownScopeOf(state: SharesState, linkId: string): ShownScope | undefined {
  const pending = state.pending.get(linkId);
  if (!pending) return state.server && { ...serverScopeOf(state, linkId), isPending: false };
  const { aggregate, detail, categories } = pending;
  const isKnown = !state.server || categoriesKnown(state);
  return {
    aggregate,
    detail,
    ...(isKnown && { categories: { ...NO_CATEGORIES, ...categories } }),
    isPending: true,
  };
}

/** What is sent for the switches as they stand: no category without the details, no reason without the behaviour. */
export function requestFor({ aggregate, detail, categories }: ShareScope): ShareScope {
  if (!categories) return { aggregate, detail };
  const { behavior, behaviorReason } = categories;
  const sent = detail ? { ...categories, behaviorReason: behavior && behaviorReason } : NO_CATEGORIES;
  return { aggregate, detail, categories: sent };
}

/** Whether the principal sees less after the change. */
export function withdrawsFrom(shown: ShareScope, request: ShareScope): boolean {
  const before: Categories = { ...NO_CATEGORIES, ...shown.categories };
  const after: Categories = { ...NO_CATEGORIES, ...request.categories };
  return (
    (shown.aggregate && !request.aggregate) ||
    (shown.detail && !request.detail) ||
    (before.behavior && !after.behavior) ||
    (before.behaviorReason && !after.behaviorReason) ||
    (before.meetings && !after.meetings) ||
    (before.notes && !after.notes)
  );
}

/** While a choice waits, the school goes on seeing what was allowed before. */
export function isEarlierInForce(state: SharesState, linkId: string): boolean {
  const { aggregate, detail } = serverScopeOf(state, linkId);
  return !state.server || aggregate || detail;
}
