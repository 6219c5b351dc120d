import { createReadStream } from "node:fs";
import { readFile, stat } from "node:fs/promises";
import { join } from "node:path";
import { Hono } from "hono";
import { cors } from "hono/cors";
import { fileTypeOf } from "./files";
import { registryOf } from "./registry";

/** Serves a media folder to pages of every origin, and nothing else. */
export function createMediaHost(folder: string) {
  const host = new Hono();
  host.use(
    cors({
      origin: "*",
      allowHeaders: ["Range"],
      exposeHeaders: ["ETag", "Content-Range"],
      maxAge: 86_400,
    }),
  );

  host.get("/registry.json", async (context) => {
    const text = await readFile(registryOf(folder), "utf8");
    return context.body(text, 200, { "Content-Type": "application/json", "Cache-Control": "no-cache" });
  });

  host.get("/assets/:name{[0-9a-f]{64}\\.[a-z0-9]+}", async (context) => {
    const name = context.req.param("name");
    const path = join(folder, "assets", name);
    const file = await stat(path).catch(() => undefined);
    if (!file?.isFile()) return context.notFound();

    const etag = `"${name.slice(0, 64)}"`;
    const headers = {
      "Content-Type": fileTypeOf(name)?.mimeType ?? "application/octet-stream",
      ETag: etag,
      "Accept-Ranges": "bytes",
      "Cache-Control": "public, max-age=31536000, immutable",
    };
    if (context.req.header("If-None-Match") === etag) return context.body(null, 304, headers);

    const range = rangeOf(context.req.header("Range"), file.size);
    if (range === "past the end")
      return context.body(null, 416, { ...headers, "Content-Range": `bytes */${file.size}` });
    const { start, end } = range ?? { start: 0, end: file.size - 1 };
    return context.body(bytesOf(path, { start, end }), range ? 206 : 200, {
      ...headers,
      "Content-Length": String(end - start + 1),
      ...(range && { "Content-Range": `bytes ${start}-${end}/${file.size}` }),
    });
  });

  return host;
}

/** The file is opened for the first piece that is sent: a caller that wants the headers only, or has left, holds none open. */
function bytesOf(path: string, range: { start: number; end: number }): ReadableStream<Uint8Array> {
  let pieces: AsyncIterator<Uint8Array> | undefined;
  let left = range.end - range.start + 1;
  return new ReadableStream(
    {
      async pull(controller) {
        pieces ??= createReadStream(path, range)[Symbol.asyncIterator]();
        const { done, value } = await pieces.next();
        if (done) throw new Error(`${path} is shorter than it was.`);
        controller.enqueue(value);
        left -= value.length;
        if (left > 0) return;
        controller.close();
        await pieces.return?.();
      },
      async cancel() {
        await pieces?.return?.();
      },
    },
    { highWaterMark: 0 },
  );
}

/** The bytes that a player asks for, both ends included. Undefined, the whole file, also where several parts are asked for. */
export function rangeOf(header: string | undefined, size: number) {
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(header ?? "") ?? [];
  if (!from && !to) return undefined;
  const start = from ? Number(from) : Math.max(0, size - Number(to));
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1;
  if (start >= size) return "past the end";
  return end < start ? undefined : { start, end };
}
