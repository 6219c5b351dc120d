import { expect, onTestFinished, test, vi } from "vitest";
import { backupChecksum, openBackupContainer, packBackupText, sealBackupContainer } from "./backup-container";

const KEY = "0123456789abcdef".repeat(4);
const TEXT = JSON.stringify({ students: Array(200).fill("زهرا 🙂") });

/** For browsers that can't compress. */
function takeAway(name: "CompressionStream" | "DecompressionStream"): void {
  const kept = window[name];
  Reflect.deleteProperty(window, name);
  onTestFinished(() => void Object.assign(window, { [name]: kept }));
}

async function* pieces() {
  yield TEXT.slice(0, 9);
  yield TEXT.slice(9);
}

test.each([
  ["a text", TEXT],
  ["pieces of a text", pieces],
])("%s comes back from its container, whose length was known before the key", async (_, text) => {
  const packed = await packBackupText(text);
  const { bytes, checksum } = await sealBackupContainer(packed, KEY);
  expect(packed.packedSize).toBeLessThan(300);
  expect(bytes.length).toBe(packed.packedSize);
  expect([...bytes.subarray(0, 7)]).toEqual([0x44, 0x56, 0x42, 1, 1, 0, 0]);
  expect(await backupChecksum(bytes)).toBe(checksum);
  expect(await openBackupContainer(bytes, KEY.toUpperCase())).toBe(TEXT);
  expect((await sealBackupContainer(packed, KEY)).checksum).not.toBe(checksum);
});

test("a browser that can't compress stores the text as it is, and says so when it can't open", async () => {
  const { bytes: compressed } = await sealBackupContainer(await packBackupText(TEXT), KEY);
  takeAway("CompressionStream");
  takeAway("DecompressionStream");
  const { bytes } = await sealBackupContainer(await packBackupText(pieces), KEY);
  expect(bytes.length).toBe(19 + new TextEncoder().encode(TEXT).length + 16);
  expect(bytes[4]).toBe(0);
  expect(await openBackupContainer(bytes, KEY)).toBe(TEXT);
  await expect(openBackupContainer(compressed, KEY)).rejects.toMatchObject({ code: "crypto_unavailable" });
});

test("what can't be read is no compressed half", async () => {
  await expect(
    packBackupText(async function* () {
      yield "{";
      throw new Error("unreadable");
    }),
  ).rejects.toThrow("unreadable");
});

const withByte = (place: number, value: number) => (bytes: Uint8Array<ArrayBuffer>) =>
  bytes.map((byte, at) => (at === place ? value : byte));
const cutTo = (length: number) => (bytes: Uint8Array<ArrayBuffer>) => bytes.slice(0, length);

test.each([
  ["is too short", cutTo(18), KEY, "bad_format", "ناقص"],
  ["is something else", withByte(0, 0x50), KEY, "bad_format", "دورویک معلم نیست"],
  ["comes from a newer version", withByte(3, 2), KEY, "bad_format", "(2)"],
  ["has no body", cutTo(19), KEY, "decrypt_failed", "رمزگشایی"],
  ["has another IV", withByte(7, 0), KEY, "decrypt_failed", "رمزگشایی"],
  ["belongs to another key", cutTo(999), "f".repeat(64), "decrypt_failed", "رمزگشایی"],
  ["comes with half a key", cutTo(999), KEY.slice(1), "invalid_key", "کلید"],
])("a container that %s is refused", async (_, change, key, code, message) => {
  vi.spyOn(crypto, "getRandomValues").mockImplementationOnce((iv) => iv && Object.assign(iv, [1]));
  const { bytes } = await sealBackupContainer(await packBackupText(TEXT), KEY);
  const refusal = openBackupContainer(change(bytes), key);
  await expect(refusal).rejects.toMatchObject({ code, message: expect.stringContaining(message) });
});

test("flags and reserved bytes of later versions are passed over", async () => {
  const { bytes } = await sealBackupContainer(await packBackupText(TEXT), KEY);
  bytes.set([3, 9, 9], 4);
  expect(await openBackupContainer(bytes, KEY)).toBe(TEXT);
});
