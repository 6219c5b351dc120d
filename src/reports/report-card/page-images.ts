import { type HtmlPicture, paintPicture, pictureOfHtml } from "@/shell/print/draw-html";
import { REPORT_PAGE } from "./page-pieces";

const SCALE = 1.6;
const BATCH = 4;
/** Of one page, whatever pages it was drawn with. */
const IMAGE = {
  width: Math.floor(REPORT_PAGE.width * SCALE),
  height: Math.floor(REPORT_PAGE.height * SCALE),
};

export interface PageDrawing {
  /** Each page as markup. */
  pages: readonly string[];
  background: string;
}

function drawPages({ pages, background }: PageDrawing): Promise<HtmlPicture> {
  const { width, height } = REPORT_PAGE;
  return pictureOfHtml(pages.join(""), { width, height: height * pages.length, scale: SCALE, background });
}

/**
 * Draws pages and encodes each for itself, in order. Several are drawn at once, for every drawing reads the font anew;
 * all at once would take more memory than a phone gives. While some are being encoded, the next are drawn.
 */
export async function renderPageImages<Image>(
  { pages, background }: PageDrawing,
  encode: (canvas: HTMLCanvasElement) => Promise<Image>,
  onPage?: (done: number) => void,
): Promise<Image[]> {
  const images: Image[] = [];
  let done = 0;
  let encoding: Promise<Image[]> = Promise.resolve([]);
  for (let first = 0; first < pages.length; first += BATCH) {
    const batch = pages.slice(first, first + BATCH);
    const [picture, finished] = await Promise.all([drawPages({ pages: batch, background }), encoding]);
    images.push(...finished);
    encoding = Promise.all(
      batch.map(async (_, index) => {
        const top = Math.floor(index * REPORT_PAGE.height * SCALE);
        const page = paintPicture(picture, { top, ...IMAGE });
        const image = await encode(page);
        release(page);
        onPage?.(++done);
        return image;
      }),
    );
  }
  return [...images, ...(await encoding)];
}

/** All pages below each other, in one picture. */
export async function renderStackedPng(drawing: PageDrawing): Promise<Blob> {
  const picture = await drawPages(drawing);
  const height = Math.floor(drawing.pages.length * REPORT_PAGE.height * SCALE);
  const drawn = paintPicture(picture, { top: 0, width: IMAGE.width, height });
  const png = await encodePng(drawn);
  release(drawn);
  return png;
}

export async function encodePng(canvas: HTMLCanvasElement): Promise<Blob> {
  const png = await new Promise<Blob | null>((resolve) => {
    canvas.toBlob(resolve, "image/png");
  });
  if (!png) throw new Error("The picture of the page can't be encoded.");
  return png;
}

/** Some phones keep the memory of a canvas until they clean up, unless it has no size. */
function release(canvas: HTMLCanvasElement): void {
  canvas.width = 0;
  canvas.height = 0;
}
