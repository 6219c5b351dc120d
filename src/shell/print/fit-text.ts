/** How high a line is, as a part of the text size. */
const LINE_HEIGHT = 1.35;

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
  let lines = 1;
  let used = 0;
  // Lines break after a space or a slash.
  for (const part of text.match(/[^\s/]*[\s/]|[^\s/]+$/g) ?? []) {
    const partWidth = boldWidth(part.trimEnd()) * size;
    if (partWidth > width) return Number.POSITIVE_INFINITY;
    if (used + partWidth > width) {
      lines += 1;
      used = 0;
    }
    used += boldWidth(part) * size;
  }
  return lines * size * LINE_HEIGHT;
}

const MEASURED_SIZE = 100;
let pen: CanvasRenderingContext2D | null | undefined;

/** The width of bold type as a part of its size. */
function boldWidth(text: string): number {
  pen ??= document.createElement("canvas").getContext("2d");
  if (!pen) return text.length / 2;
  pen.font = `700 ${MEASURED_SIZE}px Vazirmatn, sans-serif`;
  return pen.measureText(text).width / MEASURED_SIZE;
}
