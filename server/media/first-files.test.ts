import { rmSync, writeFileSync } from "node:fs";
import { expect, test } from "vitest";
import { readOwnPlans } from "../content/own-plans";
import { temporaryFolder } from "../testing/test-server";
import { openMediaFolder } from "./first-files";
import { readRegistry, writeRegistry } from "./registry";

test("a new server has media of every kind for grade 3, small enough for a school's network", async () => {
  const assets = readRegistry(await openMediaFolder(temporaryFolder()));
  expect(new Set(assets.map(({ type }) => type))).toEqual(
    new Set(["image", "video", "audio", "pdf", "interactive"]),
  );
  expect(assets.every(({ grades, description }) => grades.includes(3) && description)).toBe(true);
  expect(assets.reduce((sum, { sizeBytes }) => sum + sizeBytes, 0)).toBeLessThan(3_000_000);
});

test("what the operator has made of them stays, and a start that was cut off begins anew", async () => {
  const dataDir = temporaryFolder();
  const folder = await openMediaFolder(dataDir);
  writeRegistry(folder, []);
  expect(readRegistry(await openMediaFolder(dataDir))).toEqual([]);

  rmSync(folder, { recursive: true });
  writeFileSync(`${folder}.next`, "half");
  expect(readRegistry(await openMediaFolder(dataDir)).length).toBeGreaterThan(0);
});

test("the project's own plans name each of them, and no other", async () => {
  const topics = readOwnPlans().flatMap((curriculum) => curriculum.topics);
  const named = topics.flatMap(({ teachingSteps, media }) =>
    [...Object.values(media ?? {}), ...(teachingSteps ?? []).map((step) => step.media)].flat(),
  );
  const ids = readRegistry(await openMediaFolder(temporaryFolder())).map(({ id }) => id);
  expect(named.map(({ assetId }) => assetId).sort()).toEqual(ids.sort());
});
