import { beforeEach, expect, test } from "vitest";
import { switchActiveClassroom } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { publishedTopic, publishPlans } from "@/testing/publish-plans";
import { seedClassroom } from "@/testing/seed";
import { readSeen, writeSeen } from "./content-marks";
import { contentSyncService } from "./content-sync-service";
import { contentUpdateChecker } from "./content-update-checker";
import { dismissContentUpdates, refreshContentUpdates, useContentUpdates } from "./content-updates";

freshDatabase();

beforeEach(async () => {
  localStorage.clear();
  useContentUpdates.setState(useContentUpdates.getInitialState());
  await seedClassroom({ grade: 3 });
});

async function publish(...versions: readonly number[]) {
  const server = installServer();
  await publishPlans(
    server,
    versions.map((version, index) => ({
      section: index + 1,
      version,
      topics: [publishedTopic(`topic ${index}`, { section: index + 1 })],
    })),
  );
  return server;
}

const announced = () => {
  const { updateSections, newSections } = useContentUpdates.getState();
  return [updateSections, newSections];
};

test.each<[string, installed: number | undefined, seen: number | undefined, [number[], number[]]]>([
  ["never seen", undefined, undefined, [[], [1]]],
  ["put aside in an earlier version", undefined, 2, [[], []]],
  ["up to date", 3, 3, [[], []]],
  ["outdated", 2, 2, [[1], []]],
  ["outdated, and put aside in this version", 2, 3, [[], []]],
  // The server was set back meanwhile, and its versions count on from there.
  ["outdated, and put aside in a later version", 2, 4, [[1], []]],
])("a section %s", async (_, installed, seen, [updateSections, newSections]) => {
  await publish(3);
  const row = { id: "g3-s1", grade: 3, section: 1, topicCount: 1, installedAt: "" };
  if (installed !== undefined) await db.contentPackages.add({ ...row, version: installed });
  if (seen !== undefined) writeSeen({ "3:1": seen });
  expect(await contentUpdateChecker.check(3)).toEqual({ updateSections, newSections });
});

test("an installed section is no longer announced, and one put aside only in a newer version", async () => {
  await publish(1, 1);
  await refreshContentUpdates();
  expect(announced()).toEqual([[], [1, 2]]);
  await contentSyncService.downloadPackage(3, 1);
  expect(announced()).toEqual([[], [2]]);
  await dismissContentUpdates();
  expect(announced()).toEqual([[], []]);
  expect(readSeen()).toEqual({ "3:1": 1, "3:2": 1 });

  await publish(2, 2);
  await refreshContentUpdates();
  expect(announced()).toEqual([[1], []]);
});

test("a newer syllabus comes without being asked for", async () => {
  const titles = async () => (await db.lessonContent.toArray()).map(({ topic }) => topic);
  await publish(1);
  await contentSyncService.downloadPackage(3, 1);
  await publish(1, 1);
  await refreshContentUpdates();
  await expect.poll(titles).toEqual(["topic 0", "topic 1"]);
});

test("what was found for another classroom is never announced, however late it comes", async () => {
  const other = await seedClassroom({ grade: 4, isActive: false });
  const server = await publish(1);
  await refreshContentUpdates();
  expect(announced()).toEqual([[], [1]]);
  server.answer("GET /content/manifest", async () => {
    await switchActiveClassroom(other.id);
    expect(announced()).toEqual([[], []]);
    return { packages: [{ section: 1, version: 1 }] };
  });
  await refreshContentUpdates();
  expect(announced()).toEqual([[], []]);
});
