import { createHash } from "node:crypto";
import { readdirSync, readFileSync } from "node:fs";
import { join, sep } from "node:path";
import { promisify } from "node:util";
import { brotliCompress, constants, gzip } from "node:zlib";
import type { Context } from "hono";
import { COMPRESSIBLE_CONTENT_TYPE_REGEX } from "hono/utils/compress";
import { getMimeType } from "hono/utils/mime";

const COMPRESSIONS = {
  br: (body: Bytes) => promisify(brotliCompress)(body, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } }),
  gzip: (body: Bytes) => promisify(gzip)(body, { level: 9 }),
};
type Bytes = Buffer<ArrayBuffer>;
type Encoding = keyof typeof COMPRESSIONS;

/**
 * The built application, read once into memory: a running server keeps serving one whole build while the next
 * one is written, and an address can only ever name a file of the build.
 */
export class Site {
  readonly #files = new Map<string, SiteFile>();
  readonly #notFound: SiteFile;

  constructor(folder: string) {
    for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
      if (!entry.isFile() || entry.name.startsWith(".")) continue;
      const file = join(entry.parentPath, entry.name);
      const path = file.slice(folder.length).split(sep).join("/");
      this.#files.set(path, new SiteFile(path, readFileSync(file)));
    }
    const notFound = this.#files.get("/404.html");
    if (!notFound) throw new Error(`${folder} holds no built application.`);
    this.#notFound = notFound;
  }

  answer(context: Context): Promise<Response> {
    const path = context.req.path;
    const file = this.#files.get(path) ?? this.#files.get(`${path.replace(/\/+$/, "")}/index.html`);
    return file ? file.answer(context, 200) : this.#notFound.answer(context, 404);
  }
}

class SiteFile {
  readonly #body: Bytes;
  readonly #headers: Record<string, string>;
  readonly #isCompressible: boolean;
  readonly #compressed = new Map<Encoding, Promise<Bytes>>();

  constructor(path: string, body: Bytes) {
    const type = getMimeType(path) ?? "application/octet-stream";
    this.#body = body;
    this.#isCompressible = body.length > 1024 && COMPRESSIBLE_CONTENT_TYPE_REGEX.test(type);
    this.#headers = {
      "Content-Type": type,
      ETag: `W/"${createHash("sha256").update(body).digest("base64url").slice(0, 22)}"`,
      "Cache-Control": cachingOf(path),
      ...(this.#isCompressible && { Vary: "Accept-Encoding" }),
    };
  }

  async answer(context: Context, status: 200 | 404): Promise<Response> {
    const known = context.req.header("If-None-Match")?.split(/\s*,\s*/) ?? [];
    if (status === 200 && known.includes(this.#headers.ETag ?? ""))
      return context.body(null, 304, this.#headers);

    const encoding = this.#isCompressible
      ? acceptedEncoding(context.req.header("Accept-Encoding"))
      : undefined;
    if (!encoding) return context.body(this.#body, status, this.#headers);
    const body = await this.#compress(encoding);
    return context.body(body, status, { ...this.#headers, "Content-Encoding": encoding });
  }

  /** Done at the first request and kept, so that a build and a start stay quick. */
  #compress(encoding: Encoding): Promise<Bytes> {
    const body = this.#compressed.get(encoding) ?? COMPRESSIONS[encoding](this.#body);
    this.#compressed.set(encoding, body);
    return body;
  }
}

function cachingOf(path: string): string {
  // They carry their content's hash in their names.
  if (path.startsWith("/assets/")) return "public, max-age=31536000, immutable";
  // Safari would keep a left page in memory with the transaction that it was in, and all later pages wait for that.
  return path.endsWith(".html") ? "no-store" : "no-cache";
}

function acceptedEncoding(header?: string): Encoding | undefined {
  const names = acceptedEncodings(header);
  if (names.includes("br")) return "br";
  if (names.includes("gzip")) return "gzip";
}

export function acceptedEncodings(header = ""): (string | undefined)[] {
  const accepted = header.split(",").filter((part) => !/;\s*q=0(\.0*)?\s*$/.test(part));
  return accepted.map((part) => part.split(";")[0]?.trim());
}
