/** In hexadecimal digits. Browsers keep their own digest from pages that come over plain http, as in a school's network. */
export async function sha256(bytes: Uint8Array<ArrayBuffer>): Promise<string> {
  const subtle: SubtleCrypto | undefined = crypto.subtle;
  const digest = subtle ? await subtle.digest("SHA-256", bytes) : digestHere(bytes);
  return hexOf(digest);
}

export function hexOf(digest: ArrayBuffer): string {
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
}

/** FIPS 180-4. */
function digestHere(bytes: Uint8Array): ArrayBuffer {
  const padded = new Uint8Array(Math.ceil((bytes.length + 9) / 64) * 64);
  padded.set(bytes);
  padded[bytes.length] = 0x80;
  const message = new DataView(padded.buffer);
  message.setBigUint64(padded.length - 8, BigInt(bytes.length) * 8n);

  const roundConstants = firstPrimes(64).map((prime) => fractionBits(Math.cbrt(prime)));
  let state = firstPrimes(8).map((prime) => fractionBits(Math.sqrt(prime)));
  for (let start = 0; start < padded.length; start += 64) {
    state = digestBlock(state, roundConstants, new DataView(padded.buffer, start, 64));
  }
  const digest = new DataView(new ArrayBuffer(32));
  for (const [index, word] of state.entries()) digest.setUint32(index * 4, word);
  return digest.buffer;
}

function digestBlock(state: readonly number[], roundConstants: readonly number[], block: DataView): number[] {
  const words = new DataView(new ArrayBuffer(256));
  const word = (index: number) => words.getUint32(index * 4);
  let [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0, g = 0, h = 0] = state;
  for (const [round, constant] of roundConstants.entries()) {
    const next = round < 16 ? block.getUint32(round * 4) : expandedWord(word, round);
    words.setUint32(round * 4, next);
    const first =
      h + (rotate(e, 6) ^ rotate(e, 11) ^ rotate(e, 25)) + ((e & f) ^ (~e & g)) + constant + word(round);
    const second = (rotate(a, 2) ^ rotate(a, 13) ^ rotate(a, 22)) + ((a & b) ^ (a & c) ^ (b & c));
    [a, b, c, d, e, f, g, h] = [(first + second) | 0, a, b, c, (d + first) | 0, e, f, g];
  }
  return [a, b, c, d, e, f, g, h].map((value, index) => (value + (state[index] ?? 0)) | 0);
}

function expandedWord(word: (index: number) => number, round: number): number {
  const [early, late] = [word(round - 15), word(round - 2)];
  const mixedEarly = rotate(early, 7) ^ rotate(early, 18) ^ (early >>> 3);
  const mixedLate = rotate(late, 17) ^ rotate(late, 19) ^ (late >>> 10);
  return word(round - 16) + mixedEarly + word(round - 7) + mixedLate;
}

function rotate(word: number, bits: number): number {
  return (word >>> bits) | (word << (32 - bits));
}

function fractionBits(root: number): number {
  return ((root % 1) * 2 ** 32) | 0;
}

function firstPrimes(count: number): number[] {
  const primes: number[] = [];
  for (let candidate = 2; primes.length < count; candidate++) {
    if (primes.every((prime) => candidate % prime !== 0)) primes.push(candidate);
  }
  return primes;
}
