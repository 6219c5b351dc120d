import { expect, test } from "vitest";
import { blobToBase64 } from "@/shell/print/blob-to-base64";
import { escapeHtml, safeColor } from "@/shell/print/escape-html";
import { encodeJpeg, writePdf } from "@/shell/print/jpeg-pdf";
import { pdfFileName, renderHtmlToPdf } from "./html-pdf";

function paper(width: number, height: number, color: string) {
  const canvas = document.createElement("canvas");
  Object.assign(canvas, { width, height });
  const context = canvas.getContext("2d");
  if (context) {
    context.fillStyle = color;
    context.fillRect(0, 0, width, height);
  }
  return canvas;
}

/** Follows the table at the end of the file, as a reader does, and gives each object's text. */
async function readObjects(pdf: Blob): Promise<string[]> {
  const text = atob(await blobToBase64(pdf));
  const table = Number(/startxref\n(\d+)\n%%EOF\n$/.exec(text)?.[1]);
  const offsets = [...text.slice(table).matchAll(/^(\d{10}) 00000 n $/gm)].map(([, offset]) =>
    Number(offset),
  );
  return offsets.map((offset, index) => {
    const object = text.slice(offset, text.indexOf("endobj", offset));
    expect(object.startsWith(`${index + 1} 0 obj\n`)).toBe(true);
    return object;
  });
}

test("a file holds its pictures on sheets of their own size, in order", async () => {
  const pdf = writePdf([
    { jpeg: await encodeJpeg(paper(30, 20, "#f00")), width: 297, height: 210 },
    { jpeg: await encodeJpeg(paper(20, 30, "#00f")), width: 210, height: 297 },
  ]);
  const objects = await readObjects(pdf);
  const sheets = objects.filter((object) => object.includes("/Type/Page/"));
  expect(sheets.map((sheet) => /MediaBox\[(.*?)\]/.exec(sheet)?.[1])).toEqual([
    "0 0 841.89 595.28",
    "0 0 595.28 841.89",
  ]);
  for (const [index, [size, blue]] of [
    ["30x20", 0],
    ["20x30", 255],
  ].entries()) {
    const [, id] = /\/Page (\d+) 0 R/.exec(sheets[index] ?? "") ?? [];
    const [, length, data = ""] =
      /\/Length (\d+)>>stream\n(.*)\nendstream/s.exec(objects[Number(id) - 1] ?? "") ?? [];
    expect(data).toHaveLength(Number(length));
    const bytes = Uint8Array.from(data, (character) => character.charCodeAt(0));
    const picture = await createImageBitmap(new Blob([bytes], { type: "image/jpeg" }));
    expect(`${picture.width}x${picture.height}`).toBe(size);
    const context = paper(1, 1, "#fff").getContext("2d");
    context?.drawImage(picture, 0, 0);
    expect(Math.abs((context?.getImageData(0, 0, 1, 1).data[2] ?? -99) - Number(blue))).toBeLessThan(9);
  }
});

test.each([
  ["گرفتن PDF فقط داخل اپ ممکن است.", "گرفتن PDF فقط داخل اپ ممکن است."],
  ["out of memory", "ساخت PDF ناموفق ماند؛ دوباره تلاش کن. اگر تکرار شد، چند صفحه‌ی دیگر اپ را ببند."],
])("a drawing that fails with «%s» tells the teacher what to do", async (message, sentence) => {
  const renderCanvas = () => Promise.reject(new Error(message));
  await expect(renderHtmlToPdf("", "#fff", { renderCanvas })).rejects.toThrow(sentence);
});

test.each([
  ["2025-03-20T23:59", "dorvik-schedule-1403-12-30.pdf"],
  ["2025-03-21T00:00", "dorvik-schedule-1404-01-01.pdf"],
])("a file made at %s is named %s", (moment, name) => {
  expect(pdfFileName(new Date(moment))).toBe(name);
});

test("texts and colours of records stay texts and colours", () => {
  expect(escapeHtml(`<b title="x">&amp;'`)).toBe("&lt;b title=&quot;x&quot;&gt;&amp;amp;'");
  expect(["#2563eb", "#2563eb;background:url(//x)", "red"].map(safeColor)).toEqual([
    "#2563eb",
    "transparent",
    "transparent",
  ]);
});

test("bytes become base64 also beyond one slice", async () => {
  const bytes = Uint8Array.from({ length: 70_001 }, (_, index) => index % 251);
  const text = atob(await blobToBase64(new Blob([bytes])));
  expect([...text].findIndex((character, index) => character.charCodeAt(0) !== index % 251)).toBe(-1);
  expect(text).toHaveLength(bytes.length);
  expect(await blobToBase64(new Blob())).toBe("");
});
