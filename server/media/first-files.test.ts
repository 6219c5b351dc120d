import { readdirSync, utimesSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { readOwnPlans } from "../content/own-plans";
import { temporaryFolder } from "../testing/test-server";
import { openMediaFolder, removeMediaDrafts } from "./first-files";
import { readRegistry, writeRegistry } from "./registry";

test("a new server has media of every kind for grade 3, small enough for a school's network", async () => {
  const assets = readRegistry(await openMediaFolder(temporaryFolder()));
  expect(new Set(assets.map(({ type }) => type))).toEqual(
    new Set(["image", "video", "audio", "pdf", "interactive"]),
  );
  expect(assets.every(({ grades, description }) => grades.includes(3) && description)).toBe(true);
  expect(assets.reduce((sum, { sizeBytes }) => sum + sizeBytes, 0)).toBeLessThan(3_000_000);
});

test("what the operator has made of them stays", async () => {
  const dataDir = temporaryFolder();
  writeRegistry(await openMediaFolder(dataDir), []);
  expect(readRegistry(await openMediaFolder(dataDir))).toEqual([]);
});

test("servers that start together on an empty folder all find the whole of them", async () => {
  const dataDir = temporaryFolder();
  const folders = await Promise.all(Array.from({ length: 4 }, () => openMediaFolder(dataDir)));
  for (const folder of folders) expect(readRegistry(folder)).toHaveLength(10);
  expect(readdirSync(dataDir)).toEqual(["media"]);
});

test("what a killed program has left half done goes after a day, and nothing else", async () => {
  const dataDir = temporaryFolder();
  const folder = await openMediaFolder(dataDir);
  const assets = readdirSync(join(folder, "assets"));
  const yesterday = new Date(Date.now() - 25 * 3_600_000);
  for (const name of assets) utimesSync(join(folder, "assets", name), yesterday, yesterday);
  const [old, recent] = [join(folder, "assets/.12"), join(folder, "assets/.13")];
  for (const draft of [old, recent]) writeFileSync(draft, "half");
  utimesSync(old, yesterday, yesterday);
  await removeMediaDrafts({ dataDir });
  expect(readdirSync(join(folder, "assets")).sort()).toEqual([".13", ...assets].sort());
});

test("the project's own plans name each of them, and no other", async () => {
  const topics = readOwnPlans().flatMap((curriculum) => curriculum.topics);
  const named = topics.flatMap(({ teachingSteps, media }) =>
    [...Object.values(media ?? {}), ...(teachingSteps ?? []).map((step) => step.media)].flat(),
  );
  const ids = readRegistry(await openMediaFolder(temporaryFolder())).map(({ id }) => id);
  expect(named.map(({ assetId }) => assetId).sort()).toEqual(ids.sort());
});
