export type ShareCategory = "behavior" | "behaviorReason" | "meetings" | "notes";

/** What the school may see of a linked classroom. */
export interface ShareScope {
  aggregate: boolean;
  detail: boolean;
  categories?: Record<ShareCategory, boolean>;
}

export interface SharesState {
  /** By link id; undefined before the first answer of the server. */
  server: ReadonlyMap<string, ShareScope> | undefined;
  /** Choices made without a connection, by link id. */
  pending: ReadonlyMap<string, ShareScope & { at: string }>;
}

const nothingShared: SharesState = { server: undefined, pending: new Map() };

/** Schools can't be linked yet, so nothing is shared with any. */
export function getSharesState(): SharesState {
  return nothingShared;
}

/** The state can't change yet, so no listener is ever called. */
export function subscribeShares(_listener: () => void): () => void {
  return () => {};
}

/** Never rejects. There is nothing to load yet. */
export async function refreshShares(): Promise<void> {}

/** A link that the server doesn't list shares nothing. */
export function serverScopeOf(state: SharesState, linkId: string): ShareScope {
  return state.server?.get(linkId) ?? { aggregate: false, detail: false };
}

/** A category counts only together with the details of each student. */
export function categoryOn(scope: ShareScope, category: ShareCategory): boolean {
  return scope.detail && scope.categories?.[category] === true;
}
