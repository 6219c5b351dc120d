/** How wide a letter of bold Persian type is on average, and how high a line, as parts of the text size. */
const LETTER = 0.5;
export const LINE_HEIGHT = 1.35;

const SMALLEST = 7;

/** Paper can't scroll, and names are as long as teachers make them: text that has no room at its size gets smaller. */
export function shrinkUntil(fits: (size: number) => boolean, size: number): number {
  return fits(size) || size <= SMALLEST ? size : shrinkUntil(fits, size - 1);
}

/** The text size at which a text stays in its box and its words stay whole. */
export function fittingSize(text: string, largest: number, box: { width: number; height: number }): number {
  return shrinkUntil((size) => textHeight(text, size, box.width) <= box.height, largest);
}

/** Endless where a word is wider than the line. */
export function textHeight(text: string, size: number, width: number): number {
  const room = width / (size * LETTER);
  let lines = 1;
  let used = 0;
  // Lines break after a space or a slash; the joiner inside words takes no room.
  for (const part of text.replaceAll("\u200c", "").split(/(?<=[\s/])/)) {
    const { length } = part.trimEnd();
    if (length > room) return Number.POSITIVE_INFINITY;
    if (used + length > room) {
      lines += 1;
      used = 0;
    }
    used += part.length;
  }
  return lines * size * LINE_HEIGHT;
}
