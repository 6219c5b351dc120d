const holders = new Map<string, number>();

/**
 * Tells the style sheet by an attribute of the root that something is on the page, until the returned function is called.
 * With a `:has()` up there every change anywhere would have the whole page searched.
 */
export function markRoot(
  mark: "data-open-panel" | "data-page-covered" | "data-save-bar" | "data-over-nav",
): () => void {
  const change = (by: 1 | -1) => {
    const left = (holders.get(mark) ?? 0) + by;
    holders.set(mark, left);
    document.documentElement.toggleAttribute(mark, left > 0);
  };
  change(1);
  return () => change(-1);
}
