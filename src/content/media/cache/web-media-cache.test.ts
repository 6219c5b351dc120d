import { beforeEach, expect, test } from "vitest";
import { mediaCacheKeys } from "@/worker/cache-names";
import { lookupVerifiedMedia, storeVerifiedMedia } from "./web-media-cache";

const [FILES, SHADOWS] = mediaCacheKeys();
const ADDRESS = "https://media.example/assets/a.webp?token=1";
const bytes = (text: string) => new TextEncoder().encode(text).buffer;

beforeEach(async () => {
  await caches.delete(FILES);
  await caches.delete(SHADOWS);
});

test("a file is kept under its path, whatever host it comes from", async () => {
  await storeVerifiedMedia(ADDRESS, bytes("picture"), "image/webp", '"7"');
  const found = await lookupVerifiedMedia("https://other.example/assets/a.webp");
  expect(found?.etag).toBe('"7"');
  expect(found?.blob.type).toBe("image/webp");
  expect(await found?.blob.text()).toBe("picture");

  const shadow = await (await caches.open(SHADOWS)).match("/__shadow/assets/a.webp");
  expect(await shadow?.json()).toEqual({
    etag: '"7"',
    digest: expect.stringMatching(/^[0-9a-f]{96}$/),
    storedAt: expect.any(Number),
  });
  await storeVerifiedMedia("https://media.example/elsewhere/a.webp", bytes("x"), "image/webp", null);
  expect(await (await caches.open(FILES)).keys()).toHaveLength(1);
});

test.each<[string, () => Promise<unknown>]>([
  ["with other bytes", async () => (await caches.open(FILES)).put("/assets/a.webp", new Response("Picture"))],
  ["without its record", async () => (await caches.open(SHADOWS)).delete("/__shadow/assets/a.webp")],
  [
    "with a broken record",
    async () => (await caches.open(SHADOWS)).put("/__shadow/assets/a.webp", new Response("{")),
  ],
])("a copy %s is thrown away", async (_, damage) => {
  await storeVerifiedMedia(ADDRESS, bytes("picture"), "image/webp", null);
  await damage();
  expect(await lookupVerifiedMedia(ADDRESS)).toBeNull();
  expect(await (await caches.open(FILES)).keys()).toEqual([]);
  expect(await (await caches.open(SHADOWS)).keys()).toEqual([]);
});
