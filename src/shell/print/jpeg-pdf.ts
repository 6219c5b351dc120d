import { runInWorker } from "@/platform/run-in-worker";
import type { JpegOrder } from "./jpeg-worker";

export const PDF_JPEG_QUALITY = 0.82;

export interface Jpeg {
  data: Blob;
  /** In pixels. */
  width: number;
  height: number;
}

interface PdfPage {
  /** Fills the page from edge to edge. */
  jpeg: Jpeg;
  /** In millimetres, as the paper lies. */
  width: number;
  height: number;
}

export async function encodeJpeg(canvas: HTMLCanvasElement): Promise<Jpeg> {
  const data = (await encodeInWorker(canvas).catch(() => null)) ?? (await encodeInPage(canvas));
  if (!data) throw new Error("The picture of the page can't be encoded.");
  return { data, width: canvas.width, height: canvas.height };
}

async function encodeInWorker(canvas: HTMLCanvasElement): Promise<Blob | null> {
  const picture = await createImageBitmap(canvas);
  const startWorker = () => new Worker(new URL("./jpeg-worker.ts", import.meta.url), { type: "module" });
  return runInWorker(startWorker, { picture, quality: PDF_JPEG_QUALITY } satisfies JpegOrder, [picture]);
}

/** Every browser can do this, but only in the pauses between two frames. */
function encodeInPage(canvas: HTMLCanvasElement): Promise<Blob | null> {
  return new Promise((resolve) => {
    canvas.toBlob(resolve, "image/jpeg", PDF_JPEG_QUALITY);
  });
}

const POINTS_PER_MM = 72 / 25.4;
const OBJECTS_PER_PAGE = 3;

/** The smallest file that holds these pictures: a list of pages, and for each its size, one drawing command and its picture. */
export function writePdf(pages: readonly PdfPage[]): Blob {
  const parts: Blob[] = [];
  const offsets: number[] = [];
  let length = 0;
  function write(...content: BlobPart[]) {
    const part = new Blob(content);
    parts.push(part);
    length += part.size;
  }
  function writeObject(...content: BlobPart[]) {
    offsets.push(length);
    write(`${offsets.length} 0 obj\n`, ...content, "\nendobj\n");
  }

  // The second line holds bytes above 127, by which programs tell a binary file from a text.
  write("%PDF-1.4\n%ééé\n");
  const pageIds = pages.map((_, index) => 3 + index * OBJECTS_PER_PAGE);
  writeObject("<</Type/Catalog/Pages 2 0 R>>");
  writeObject(`<</Type/Pages/Count ${pages.length}/Kids[${pageIds.map((id) => `${id} 0 R`).join(" ")}]>>`);
  for (const { jpeg, ...paper } of pages) {
    const id = offsets.length + 1;
    const [width, height] = [paper.width, paper.height].map((mm) => (mm * POINTS_PER_MM).toFixed(2));
    const drawing = `${width} 0 0 ${height} 0 0 cm /Page Do`;
    writeObject(
      `<</Type/Page/Parent 2 0 R/MediaBox[0 0 ${width} ${height}]/Contents ${id + 1} 0 R/Resources<</XObject<</Page ${id + 2} 0 R>>>>>>`,
    );
    writeObject(`<</Length ${drawing.length}>>stream\n${drawing}\nendstream`);
    writeObject(
      `<</Type/XObject/Subtype/Image/Width ${jpeg.width}/Height ${jpeg.height}/ColorSpace/DeviceRGB/BitsPerComponent 8/Filter/DCTDecode/Length ${jpeg.data.size}>>stream\n`,
      jpeg.data,
      "\nendstream",
    );
  }

  const table = offsets.map((offset) => `${String(offset).padStart(10, "0")} 00000 n \n`).join("");
  const size = offsets.length + 1;
  write(
    `xref\n0 ${size}\n0000000000 65535 f \n${table}trailer\n<</Size ${size}/Root 1 0 R>>\nstartxref\n${length}\n%%EOF\n`,
  );
  return new Blob(parts, { type: "application/pdf" });
}
