import { expect, test, vi } from "vitest";
import { encodeJpeg } from "./jpeg-pdf";

function redCanvas(): HTMLCanvasElement {
  const canvas = Object.assign(document.createElement("canvas"), { width: 30, height: 20 });
  const context = canvas.getContext("2d");
  if (context) context.fillStyle = "#f00";
  context?.fillRect(0, 0, 30, 20);
  return canvas;
}

class GoneWorker extends Worker {
  constructor() {
    super("/gone.js", { type: "module" });
  }
}

test.each([
  ["beside the page", Worker, 0],
  ["in the page where no worker starts", undefined, 1],
  ["in the page where the worker's script is gone", GoneWorker, 1],
])("a picture is encoded %s", async (_, worker, encodedInPage) => {
  const inPage = vi.spyOn(HTMLCanvasElement.prototype, "toBlob");
  vi.stubGlobal("Worker", worker);
  const { data, width, height } = await encodeJpeg(redCanvas());
  vi.unstubAllGlobals();
  expect(inPage).toHaveBeenCalledTimes(encodedInPage);
  inPage.mockRestore();

  const picture = await createImageBitmap(data);
  expect([data.type, width, height, picture.width, picture.height]).toEqual(["image/jpeg", 30, 20, 30, 20]);
  const context = new OffscreenCanvas(30, 20).getContext("2d");
  context?.drawImage(picture, 0, 0);
  const [red = 0, green = 255] = context?.getImageData(15, 10, 1, 1).data ?? [];
  expect([red > 240, green < 15]).toEqual([true, true]);
});
