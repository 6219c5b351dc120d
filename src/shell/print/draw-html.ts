import fontAddress from "vazirmatn/fonts/webfonts/Vazirmatn[wght].woff2?url";
import { blobToBase64 } from "./blob-to-base64";

interface HtmlDrawing {
  /** In CSS pixels. */
  width: number;
  /** Without one, the height that the content needs. */
  height?: number;
  /** Pixels of the picture for each CSS pixel. */
  scale: number;
  background: string;
}

/** What the application's own style sheet also says, so that a page looks the same here and there. */
const BASE_STYLE =
  "*{box-sizing:border-box;margin:0;padding:0;border:0 solid}table{border-collapse:collapse}svg{display:block}";

/** Markup as a picture that is painted when it is needed, as a whole or in parts. */
export interface HtmlPicture {
  image: HTMLImageElement;
  /** In pixels. */
  width: number;
  height: number;
  background: string;
}

export async function drawHtml(html: string, drawing: HtmlDrawing): Promise<HTMLCanvasElement> {
  return paintPicture(await pictureOfHtml(html, drawing));
}

/**
 * Markup as the browser itself lays it out. The picture sees neither the style sheets nor the network: styles stand in
 * the markup, images are data addresses.
 */
export async function pictureOfHtml(
  html: string,
  { width, height, scale, background }: HtmlDrawing,
): Promise<HtmlPicture> {
  const font = await loadFont();
  const pageHeight =
    height ?? (await layOutHtml(html, width, (frame) => Math.ceil(frame.getBoundingClientRect().height)));
  const image = new Image();
  image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width * scale}" height="${pageHeight * scale}" viewBox="0 0 ${width} ${pageHeight}">` +
      `<style>${font}${BASE_STYLE}</style>` +
      `<foreignObject width="${width}" height="${pageHeight}">${toXml(html)}</foreignObject></svg>`,
  )}`;
  await image.decode();
  return { image, width: Math.round(width * scale), height: Math.round(pageHeight * scale), background };
}

/** The whole picture, or as much of it as a smaller canvas shows from `top` on. */
export function paintPicture(
  { image, width, height, background }: HtmlPicture,
  part = { top: 0, width, height },
): HTMLCanvasElement {
  const canvas = document.createElement("canvas");
  canvas.width = part.width;
  canvas.height = part.height;
  const context = canvas.getContext("2d");
  if (!context) throw new Error("This browser has no room for a picture of the page.");
  context.fillStyle = background;
  context.fillRect(0, 0, part.width, part.height);
  context.drawImage(image, 0, -part.top, width, height);
  return canvas;
}

const FRAME_STYLE = "font-family:Vazirmatn,sans-serif;line-height:1.5";

function toXml(html: string): string {
  const { body } = new DOMParser().parseFromString(html, "text/html");
  body.setAttribute("style", FRAME_STYLE);
  // Records may hold characters that are legal in HTML and break XML, control characters and halves of emoji among them.
  return new XMLSerializer()
    .serializeToString(body)
    .replace(/[^\t\n\r\u{20}-\u{d7ff}\u{e000}-\u{fffd}\u{10000}-\u{10ffff}]/gu, "");
}

/** Lays markup out as `drawHtml` does, out of sight, for as long as it is being measured. */
export async function layOutHtml<Result>(
  html: string,
  width: number,
  measure: (frame: HTMLElement) => Result,
): Promise<Result> {
  // Without the font the picture is drawn in another one, too.
  await document.fonts.load("1rem Vazirmatn").catch(() => undefined);
  const frame = document.createElement("div");
  frame.setAttribute(
    "style",
    `${FRAME_STYLE};position:fixed;left:-10000px;top:0;z-index:-1;pointer-events:none;width:${width}px`,
  );
  frame.append(...new DOMParser().parseFromString(html, "text/html").body.childNodes);
  document.body.append(frame);
  try {
    return measure(frame);
  } finally {
    frame.remove();
  }
}

let loadedFont: Promise<string> | undefined;

/** The rule that brings the application's font into a picture. Without it the text is still there, in another font. */
async function loadFont(): Promise<string> {
  try {
    loadedFont ??= readFont();
    return await loadedFont;
  } catch {
    loadedFont = undefined;
    return "";
  }
}

async function readFont(): Promise<string> {
  const answer = await fetch(fontAddress);
  if (!answer.ok) throw new Error(`The font answered ${answer.status}.`);
  const font = await blobToBase64(await answer.blob());
  return `@font-face{font-family:Vazirmatn;font-weight:100 900;ascent-override:110%;descent-override:47%;src:url(data:font/woff2;base64,${font})}`;
}
