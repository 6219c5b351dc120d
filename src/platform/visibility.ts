export function isPageVisible(): boolean {
  return document.visibilityState === "visible";
}

/** Tells each time the page comes back into view. Returns the removal. */
export function onPageVisible(listener: () => void): () => void {
  const hear = () => isPageVisible() && listener();
  document.addEventListener("visibilitychange", hear);
  return () => document.removeEventListener("visibilitychange", hear);
}

/** Tells each time the page goes out of view, the last moment that a phone is sure to give. Returns the removal. */
export function onPageHidden(listener: () => void): () => void {
  const hear = () => isPageVisible() || listener();
  document.addEventListener("visibilitychange", hear);
  return () => document.removeEventListener("visibilitychange", hear);
}

/** Tells each time the window gets the focus, also when it was in view all along. Returns the removal. */
export function onWindowFocus(listener: () => void): () => void {
  const hear = () => listener();
  window.addEventListener("focus", hear);
  return () => window.removeEventListener("focus", hear);
}
