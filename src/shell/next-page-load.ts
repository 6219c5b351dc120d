let isFreshLoadDue = false;

/**
 * Turns the next change of page into a full load of its document. For when a new worker has taken over: the scripts
 * of this page's build may no longer be served.
 */
export function loadNextPageAfresh(): void {
  isFreshLoadDue = true;
}

export function isNextPageLoadedAfresh(): boolean {
  return isFreshLoadDue;
}
