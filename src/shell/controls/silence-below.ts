const silencers = new Map<Element, number>();

/**
 * Keeps screen reader and keyboard out of all that stands below a panel's backdrop, until the returned function is called.
 * Announcements are heard all the same.
 */
export function silenceBelow(backdrop: Element): () => void {
  const below: Element[] = [];
  for (let next = backdrop.previousElementSibling; next; next = next.previousElementSibling) {
    if (!next.hasAttribute("aria-live")) below.push(next);
  }
  for (const element of below) {
    silencers.set(element, (silencers.get(element) ?? 0) + 1);
    element.toggleAttribute("inert", true);
  }
  return () => {
    for (const element of below) {
      const left = (silencers.get(element) ?? 1) - 1;
      silencers.set(element, left);
      if (left > 0) continue;
      silencers.delete(element);
      element.toggleAttribute("inert", false);
    }
  };
}
