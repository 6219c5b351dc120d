import { sha256 } from "@/platform/sha256";
import { TeacherError } from "@/store/core/teacher-error";

/*
 * How a backup lies on the server: "DVB", the version, flags, two reserved bytes and the IV, then the payload's text,
 * compressed and encrypted with AES-256-GCM. The key comes from the server and is never kept here.
 */

const MAGIC = [0x44, 0x56, 0x42];
const VERSION = 1;
const COMPRESSED = 1;
const IV = { start: 7, length: 12 };
const HEADER = IV.start + IV.length;
const TAG = 16;

type BackupCryptoCode = "crypto_unavailable" | "invalid_key" | "bad_format" | "decrypt_failed";

export class BackupCryptoError extends TeacherError {
  override readonly name = "BackupCryptoError";
  constructor(
    readonly code: BackupCryptoCode,
    message: string,
  ) {
    super(message);
  }
}

export interface PackedBackup {
  body: Uint8Array<ArrayBuffer>;
  compressed: boolean;
  /** The length of the finished container. */
  packedSize: number;
}

/** Takes a whole text or a function that reads it in pieces, which is called once more where the browser can't compress. */
export async function packBackupText(text: string | (() => AsyncIterable<string>)): Promise<PackedBackup> {
  const read = typeof text === "string" ? () => [text] : text;
  const packed = await gzip(read()).catch(() => undefined);
  const body = packed ?? (await encode(read()));
  return { body, compressed: packed !== undefined, packedSize: HEADER + body.length + TAG };
}

type Pieces = Iterable<string> | AsyncIterable<string>;

async function gzip(pieces: Pieces): Promise<Uint8Array<ArrayBuffer>> {
  const { readable, writable } = new CompressionStream("gzip");
  const packed = new Response(readable).arrayBuffer();
  const writer = writable.getWriter();
  const encoder = new TextEncoder();
  try {
    for await (const piece of pieces) await writer.write(encoder.encode(piece));
    await writer.close();
  } catch (error) {
    await Promise.allSettled([writer.abort(error), packed]);
    throw error;
  }
  return new Uint8Array(await packed);
}

async function encode(pieces: Pieces): Promise<Uint8Array<ArrayBuffer>> {
  const parts: string[] = [];
  for await (const piece of pieces) parts.push(piece);
  return new Uint8Array(await new Blob(parts).arrayBuffer());
}

export async function sealBackupContainer(
  { body, compressed, packedSize }: PackedBackup,
  key: string,
): Promise<{ bytes: Uint8Array<ArrayBuffer>; checksum: string }> {
  const cryptoKey = await importKey(key);
  const iv = crypto.getRandomValues(new Uint8Array(IV.length));
  const encrypted = await crypto.subtle.encrypt({ name: "AES-GCM", iv }, cryptoKey, body);
  const bytes = new Uint8Array(packedSize);
  bytes.set([...MAGIC, VERSION, compressed ? COMPRESSED : 0]);
  bytes.set(iv, IV.start);
  bytes.set(new Uint8Array(encrypted), HEADER);
  return { bytes, checksum: await backupChecksum(bytes) };
}

/** Gives the payload's text. Rejects with a `BackupCryptoError`. */
export async function openBackupContainer(bytes: Uint8Array<ArrayBuffer>, key: string): Promise<string> {
  const [version = 0, flags = 0] = bytes.subarray(MAGIC.length);
  if (bytes.length < HEADER) throw new BackupCryptoError("bad_format", "فایل پشتیبان ناقص است");
  if (MAGIC.some((byte, place) => bytes[place] !== byte)) {
    throw new BackupCryptoError("bad_format", "این فایل پشتیبان دورویک معلم نیست");
  }
  if (version !== VERSION) {
    throw new BackupCryptoError(
      "bad_format",
      `نسخه‌ی قالب پشتیبان (${version}) پشتیبانی نمی‌شود — اپ را به‌روزرسانی کن`,
    );
  }
  const cryptoKey = await importKey(key);
  const iv = bytes.subarray(IV.start, HEADER);
  const body = await crypto.subtle
    .decrypt({ name: "AES-GCM", iv }, cryptoKey, bytes.subarray(HEADER))
    .catch(() => {
      throw new BackupCryptoError(
        "decrypt_failed",
        "رمزگشایی پشتیبان ناموفق بود — کلید نادرست یا فایل آسیب‌دیده",
      );
    });
  return flags & COMPRESSED ? gunzip(body) : new TextDecoder().decode(body);
}

async function gunzip(body: ArrayBuffer): Promise<string> {
  if (!("DecompressionStream" in window)) {
    throw new BackupCryptoError("crypto_unavailable", "این دستگاه از باز کردن پشتیبان فشرده پشتیبانی نمی‌کند");
  }
  return new Response(new Blob([body]).stream().pipeThrough(new DecompressionStream("gzip"))).text();
}

async function importKey(key: string): Promise<CryptoKey> {
  if (!/^[0-9a-f]{64}$/i.test(key)) {
    throw new BackupCryptoError("invalid_key", "کلید رمزنگاری معتبر نیست");
  }
  // Browsers keep it from pages that come over plain http.
  const subtle: SubtleCrypto | undefined = crypto.subtle;
  if (!subtle) throw new BackupCryptoError("crypto_unavailable", "رمزنگاری در این محیط در دسترس نیست");
  const bytes = Uint8Array.from(key.match(/../g) ?? [], (pair) => Number.parseInt(pair, 16));
  return subtle.importKey("raw", bytes, "AES-GCM", false, ["encrypt", "decrypt"]);
}

/** Of the whole container, as the server notes it. */
export const backupChecksum = (bytes: Uint8Array<ArrayBuffer>): Promise<string> => sha256(bytes);
