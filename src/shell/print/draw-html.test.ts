import { expect, test, vi } from "vitest";
import { drawHtml } from "./draw-html";

const WIDE = "هدیه‌های آسمانی، می‌شود و سه‌شنبه";

/** The columns from the first to the last dark pixel. */
function inkWidth(canvas: HTMLCanvasElement): number {
  const { data } = canvas.getContext("2d")?.getImageData(0, 0, canvas.width, canvas.height) ?? { data: [] };
  const columns = Array.from({ length: canvas.width }, (_, x) => x).filter((x) =>
    Array.from({ length: canvas.height }, (_, y) => data[(y * canvas.width + x) * 4] ?? 255).some(
      (red) => red < 128,
    ),
  );
  return (columns.at(-1) ?? 0) - (columns[0] ?? 0);
}

test("without its font a page is drawn in another, and the next one tries again", async () => {
  const load = vi.spyOn(window, "fetch").mockRejectedValueOnce(new TypeError("Failed to fetch"));
  const look = { width: 600, height: 60, scale: 1, background: "#fff" };
  const canvas = await drawHtml(`<p style="font-size:32px;color:#000">${WIDE}</p>`, look);
  expect(inkWidth(canvas)).toBeGreaterThan(200);
  load.mockRestore();
});

test("draws in the application's font from the first page on", async () => {
  const canvas = await drawHtml(
    `<p style="font-size:32px;font-weight:700;color:#000">${WIDE}\u0007\ud83d</p>`,
    {
      width: 600,
      height: 60,
      scale: 2,
      background: "#fff",
    },
  );
  expect([canvas.width, canvas.height]).toEqual([1200, 120]);
  const measure = document.createElement("canvas").getContext("2d");
  await document.fonts.load("700 64px Vazirmatn", WIDE);
  if (measure) measure.font = "700 64px Vazirmatn";
  expect(Math.abs(inkWidth(canvas) - (measure?.measureText(WIDE).width ?? 0))).toBeLessThan(12);
});

test("a page without a height takes what its content needs and leaves nothing behind", async () => {
  const before = document.body.childElementCount;
  const canvas = await drawHtml('<p style="height:70px"></p><p style="height:50px;margin-top:10px"></p>', {
    width: 100,
    scale: 1.5,
    background: "#fff",
  });
  expect([canvas.width, canvas.height]).toEqual([150, 195]);
  expect(document.body.childElementCount).toBe(before);
});
