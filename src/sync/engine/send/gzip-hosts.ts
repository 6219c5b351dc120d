/* Who takes packed bodies, as far as this page has learned. A reload begins anew. */
const accepting = new Set<string>();
const refusing = new Set<string>();

export function takesGzip(host: string): boolean {
  return accepting.has(host);
}

/** From what an answer says of itself. */
export function learnGzip(host: string, acceptEncoding: string | null): void {
  if (/\bgzip\b/i.test(acceptEncoding ?? "") && !refusing.has(host)) accepting.add(host);
  else accepting.delete(host);
}

export function neverGzip(host: string): void {
  refusing.add(host);
  accepting.delete(host);
}

/** Null where the browser can't, or where nothing is gained. */
export async function gzip(text: string): Promise<Uint8Array<ArrayBuffer> | null> {
  const plain = new Blob([text]);
  try {
    const packed = await new Response(
      plain.stream().pipeThrough(new CompressionStream("gzip")),
    ).arrayBuffer();
    return packed.byteLength < plain.size ? new Uint8Array(packed) : null;
  } catch {
    return null;
  }
}
