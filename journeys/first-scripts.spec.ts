import { firstScripts } from "../bench/first-scripts";
import { expect, test } from "./journey";

const LIMIT_KB = 170;

test("a cheap phone gets the home page after 170 KB of scripts", async () => {
  const { kilobytes, files } = await firstScripts("dist/web", "/home");
  expect(files).toBeGreaterThan(0);
  expect(kilobytes).toBeLessThanOrEqual(LIMIT_KB);
});
