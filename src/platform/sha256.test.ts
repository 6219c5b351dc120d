import { expect, test } from "vitest";
import { replaceProperty } from "@/testing/fake-browser";
import { sha256 } from "./sha256";

test("a page without the browser's digest gets the same checksum", async () => {
  // Around the lengths at which the padding needs one more block.
  const samples = [0, 3, 55, 56, 63, 64, 65, 5000].map((length) =>
    Uint8Array.from({ length }, (_, index) => index * 7 + length),
  );
  const expected = await Promise.all(samples.map(sha256));
  expect(expected[0]).toBe("e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");

  replaceProperty(crypto, "subtle", () => undefined);
  expect(await Promise.all(samples.map(sha256))).toEqual(expected);
});
