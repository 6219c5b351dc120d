export interface JpegOrder {
  picture: ImageBitmap;
  quality: number;
}

/** Answers with the encoded picture, or with null. A browser that lacks what this needs reports an error instead. */
self.addEventListener("message", ({ data: { picture, quality } }: MessageEvent<JpegOrder>) => {
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  const context = canvas.getContext("bitmaprenderer");
  if (!context) throw new Error("This browser can't pass pictures on.");
  context.transferFromImageBitmap(picture);
  canvas.convertToBlob({ type: "image/jpeg", quality }).then(
    (jpeg) => self.postMessage(jpeg),
    () => self.postMessage(null),
  );
});
