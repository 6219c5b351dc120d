/** Runs in the background at every start in a browser. There is no service worker yet, so nothing is registered. */
export function registerServiceWorker(): void {}
