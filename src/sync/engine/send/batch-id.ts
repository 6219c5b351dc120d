import { currentTime } from "@/platform/clock";

/** Crockford's alphabet, whose order is that of the character codes. */
const ALPHABET = "0123456789ABCDEFGHJKMNPQRSTVWXYZ";

/** 26 characters that sort by time: ten of milliseconds, sixteen at random. */
export function createBatchId(time = currentTime().getTime()): string {
  const random = crypto.getRandomValues(new Uint8Array(16));
  const stamp = Array.from({ length: 10 }, (_, index) => Math.floor(time / 32 ** (9 - index)));
  return [...stamp, ...random].map((value) => ALPHABET.charAt(value % 32)).join("");
}
