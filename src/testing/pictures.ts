/** A picture of one colour, as a file. */
export async function drawPicture(colour: string, width = 60, height = 40): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  const brush = canvas.getContext("2d");
  if (!brush) throw new Error("The browser can't draw.");
  brush.fillStyle = colour;
  brush.fillRect(0, 0, width, height);
  return canvas.convertToBlob({ type: "image/png" });
}
