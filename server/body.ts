import type { Context } from "hono";
import { z } from "zod";
import { CallError } from "./errors";

const MAX_BYTES = 1024 * 1024;

/** A text without the blanks around it, cut where it is too long. */
export const textUpTo = (length: number) => z.string().transform((text) => text.trim().slice(0, length));

/** The call's JSON body, checked. An empty body counts as {}. */
export async function readBody<T>(context: Context, schema: z.ZodType<T>, maxBytes = MAX_BYTES): Promise<T> {
  const text = await readText(context.req.raw, maxBytes);
  const result = schema.safeParse(parseJson(text || "{}"));
  if (result.success) return result.data;
  const fields = result.error.issues.map((issue) => issue.path.join(".")).filter(Boolean);
  throw new CallError(400, "invalid_body", `اطلاعات درخواست درست نیست: ${fields.join("، ") || "body"}`);
}

/** Counts while reading and unpacking, because a body may come without its length or with a wrong one. */
async function readText(request: Request, maxBytes: number): Promise<string> {
  const isPacked = request.headers.get("content-encoding")?.toLowerCase() === "gzip";
  const chunks: Uint8Array[] = [];
  let size = Number(request.headers.get("content-length") ?? 0);
  if (size <= maxBytes && request.body) {
    size = 0;
    const body = isPacked ? request.body.pipeThrough(new DecompressionStream("gzip")) : request.body;
    try {
      for await (const chunk of body) {
        size += chunk.length;
        if (size > maxBytes) break;
        chunks.push(chunk);
      }
    } catch (error) {
      if (isPacked) throw new CallError(400, "invalid_body", "بسته‌ی درخواست باز نمی‌شود.");
      throw error;
    }
  }
  if (size > maxBytes) throw tooLargeError();
  return Buffer.concat(chunks).toString("utf8");
}

export const tooLargeError = () => new CallError(413, "body_too_large", "حجم درخواست بیش از اندازه است.");

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new CallError(400, "invalid_json", "متن درخواست JSON نیست.");
  }
}
