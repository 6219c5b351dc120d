import { type FileHandle, open } from "node:fs/promises";
import type { IncomingMessage, RequestListener, ServerResponse } from "node:http";
import { join } from "node:path";
import { pipeline } from "node:stream/promises";
import { logFailure } from "../errors";
import { fileTypeOf } from "./files";

const SERVED = /^\/(registry\.json|assets\/([0-9a-f]{64})\.[a-z0-9]+)$/;

/** Serves a media folder to pages of every origin, and nothing else. */
export function createMediaHost(folder: string): RequestListener {
  return async (request, response) => {
    response.setHeader("Access-Control-Allow-Origin", "*");
    response.setHeader("Access-Control-Expose-Headers", "ETag, Content-Range");
    if (request.method === "OPTIONS") {
      const allowed = { "Access-Control-Allow-Headers": "Range", "Access-Control-Max-Age": "86400" };
      return response.writeHead(204, allowed).end();
    }

    const [, path, hash] = SERVED.exec(request.url?.split("?")[0] ?? "") ?? [];
    const file = path && (await open(join(folder, path)).catch(() => undefined));
    if (!file) return response.writeHead(404).end();
    response.setHeader("Content-Type", fileTypeOf(path)?.mimeType ?? "application/json");
    response.setHeader("Cache-Control", hash ? "public, max-age=31536000, immutable" : "no-cache");
    if (hash) response.setHeader("ETag", `"${hash}"`);
    try {
      await send(file, request, response);
    } catch (error) {
      // A phone whose network breaks off is no failure.
      if (!response.destroyed) logFailure(`${path} can't be sent`, error);
      response.destroy();
    } finally {
      await file.close();
    }
  };
}

/** Straight from the file to the network: an answer that goes through web streams keeps the file open when its caller leaves. */
async function send(file: FileHandle, { method, headers }: IncomingMessage, response: ServerResponse) {
  const { size } = await file.stat();
  const range = rangeOf(headers.range, size);
  response.setHeader("Accept-Ranges", "bytes");
  if (range === "past the end") {
    response.writeHead(416, { "Content-Range": `bytes */${size}` }).end();
    return;
  }
  const { start, end } = range ?? { start: 0, end: size - 1 };
  response.setHeader("Content-Length", end - start + 1);
  if (range) response.writeHead(206, { "Content-Range": `bytes ${start}-${end}/${size}` });
  if (method === "HEAD") response.end();
  else await pipeline(file.createReadStream({ start, end, autoClose: false }), response);
}

/** The bytes that a player asks for, both ends included. Undefined, the whole file, also where several parts are asked for. */
function rangeOf(header: string | undefined, size: number) {
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(header ?? "") ?? [];
  if (!from && !to) return undefined;
  const start = from ? Number(from) : Math.max(0, size - Number(to));
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1;
  if (start >= size) return "past the end";
  return end < start ? undefined : { start, end };
}
