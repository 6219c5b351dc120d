import { expect, test } from "vitest";
import type { PackageTopic } from "@/content/model/content-files";
import { blankDraft } from "@/content/model/lesson-plan-draft";
import { lessonPlanEditService } from "@/content/plan/lesson-plan-edit-service";
import { teachingService } from "@/lessons/teaching-service";
import { db } from "@/store/core/db";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { publishedTopic, publishPlans } from "@/testing/publish-plans";
import { seedClassroom } from "@/testing/seed";
import { readSeen } from "./content-marks";
import { contentSyncService } from "./content-sync-service";
import { officialOrders } from "./official-rows";
import { updateSectionDiscardingEdits } from "./update-section";

freshDatabase();

const rowOf = (id: string) => db.lessonContent.get(id);
const topicsInOrder = async () =>
  (await repositories.lessonContent.getByGrade(3)).map(({ id, topic }) => [id, topic]);

async function publish(version: number, ...topics: readonly (string | PackageTopic)[]) {
  const server = installServer();
  await publishPlans(server, [
    {
      section: 1,
      version,
      topics: topics.map((topic, planOrder) =>
        typeof topic === "string" ? publishedTopic(topic, { planOrder }) : { ...topic, planOrder },
      ),
    },
  ]);
  return server;
}

async function applyIndex() {
  const manifest = await contentSyncService.getManifest(3);
  await contentSyncService.applyIndex(manifest?.index?.url ?? "", manifest?.index?.checksum ?? "", 3);
}

const edit = (id: string, topic: string) => lessonPlanEditService.saveDraft(id, { ...blankDraft(), topic });

test("on a new phone what was taught counts as soon as the topics are there, also after the day's count", async () => {
  fixClock("2026-11-07T08:00:00+03:30");
  await repositories.appSettings.ensureSettings();
  const { id: classroomId } = await seedClassroom({ grade: 3 });
  await teachingService.recordLesson({ classroomId, subjectId: "subj_g3_2", lessonContentIds: ["a"] });
  await teachingService.runDailyProgressCheck();
  await publish(1, "a", "b");
  await applyIndex();
  await expect
    .poll(() => teachingService.getSubjectProgress(classroomId, "subj_g3_2"))
    .toMatchObject({ completedTopics: 1, targetTopics: 2 });
});

test("a newer package replaces the official plans; her own text and her order stay", async () => {
  await publish(1, "a", "b", "c", "gone", "gone but hers");
  await contentSyncService.downloadPackage(3, 1);
  await edit("b", "مال من");
  await edit("gone but hers", "این هم");
  await lessonPlanEditService.reorderSessions(["c", "b", "a", "gone", "gone but hers"]);

  await publish(2, publishedTopic("a", { topic: "a2" }), publishedTopic("b", { topic: "b2" }), "c", "new");
  // Works also for who may no longer change anything.
  setReadOnlyMode(db.name, true);
  await contentSyncService.downloadPackage(3, 1);
  expect(await topicsInOrder()).toEqual([
    ["c", "c"],
    ["b", "مال من"],
    ["a", "a2"],
    ["new", "new"],
    ["gone but hers", "این هم"],
  ]);
  expect(await rowOf("a")).toMatchObject({
    source: "package",
    teacherPlanOrder: 2,
    _dirty: 1,
    deletedAt: null,
  });
  expect(await contentSyncService.getInstalledPackages(3)).toMatchObject([
    { id: "g3-s1", version: 2, topicCount: 4 },
  ]);
  expect(await contentSyncService.countEditedTopics(3, 1)).toBe(2);
  expect(readSeen()).toEqual({ "3:1": 2 });
});

test("a topic whose plan is taken back keeps the place that she gave it", async () => {
  await repositories.appSettings.ensureSettings();
  await publish(1, "a", "b", "c");
  await contentSyncService.downloadPackage(3, 1);
  await lessonPlanEditService.reorderSessions(["c", "b", "a"]);

  await publish(2, "a", "b");
  await contentSyncService.downloadPackage(3, 1);
  await publish(2, "a", "b", "c");
  await applyIndex();
  expect(await topicsInOrder()).toEqual([
    ["c", "c"],
    ["b", "b"],
    ["a", "a"],
  ]);
  expect(await rowOf("c")).toMatchObject({ isPlanAvailable: false, _dirty: 1 });
});

test("what she saves while a package is being installed is not written over", async () => {
  await publish(1, "a", "b");
  await contentSyncService.downloadPackage(3, 1);
  const fetched = await contentSyncService.fetchPackage(3, 1);
  await Promise.all([
    contentSyncService.installPackage(3, 1, fetched),
    edit("a", "مال من"),
    applyIndex(),
    edit("b", "این هم"),
  ]);
  expect(await topicsInOrder()).toEqual([
    ["a", "مال من"],
    ["b", "این هم"],
  ]);
});

test("given up edits come back as official plans, and a topic deleted that way with a later package", async () => {
  await publish(1, "a", "b");
  await contentSyncService.downloadPackage(3, 1);
  await edit("a", "مال من");
  await edit("b", "این هم");

  const server = await publish(2, publishedTopic("a", { topic: "a2" }));
  server.answer("POST /content/download-url", () => ({ url: "files/none", checksum: "0", version: 2 }));
  await expect(updateSectionDiscardingEdits(3, 1)).rejects.toThrow("HTTP 404");
  expect(await contentSyncService.countEditedTopics(3, 1)).toBe(2);

  await publish(2, publishedTopic("a", { topic: "a2" }));
  expect(await updateSectionDiscardingEdits(3, 1)).toEqual({ reverted: 1, removed: 1, kept: 0 });
  expect(await topicsInOrder()).toEqual([["a", "a2"]]);

  await publish(3, "a", "b");
  await applyIndex();
  expect(await rowOf("b")).toMatchObject({ source: "index", isPlanAvailable: false });
  await contentSyncService.downloadPackage(3, 1);
  expect(await rowOf("b")).toMatchObject({ topic: "b", isPlanAvailable: true, deletedAt: null });
});

test("the plan of a topic that went to another month while it was hers can be had there afterwards", async () => {
  const publishMonths = (version: number, ...months: readonly string[][]) =>
    publishPlans(
      installServer(),
      months.map((topics, index) => ({
        section: index + 1,
        version,
        topics: topics.map((topic, planOrder) => publishedTopic(topic, { planOrder, section: index + 1 })),
      })),
    );
  await publishMonths(1, ["a", "b"], ["c"]);
  await contentSyncService.downloadPackage(3, 1);
  await edit("b", "مال من");
  await publishMonths(2, ["a"], ["b", "c"]);
  await contentSyncService.downloadPackage(3, 2);
  await updateSectionDiscardingEdits(3, 1);
  await applyIndex();
  expect(await rowOf("b")).toMatchObject({ section: 2, isPlanAvailable: false });
  expect(await contentSyncService.getInstalledPackages(3)).toMatchObject([{ version: 2 }, { version: 1 }]);
});

test("the syllabus adds what has no plan yet, and brings only the new order to what has one", async () => {
  await publish(1, "stub", "dropped", "dropped too", "hers");
  await applyIndex();
  expect(await rowOf("stub")).toMatchObject({ source: "index", isPlanAvailable: false, version: 1 });
  await edit("hers", "مال من");
  await publish(1, "a", "b");
  await contentSyncService.downloadPackage(3, 1);

  await publish(1, "b", publishedTopic("a", { topic: "a2" }), "stub", publishedTopic("hers"));
  await applyIndex();
  expect(await topicsInOrder()).toEqual([
    ["b", "b"],
    ["a", "a"],
    ["stub", "stub"],
    ["hers", "مال من"],
  ]);
  const moved = await rowOf("stub");
  expect(moved).toMatchObject({ version: 2 });
  await applyIndex();
  expect(await rowOf("stub")).toEqual(moved);
});

test.each([
  ["damaged", { checksum: "0" }, "checksum_mismatch"],
  ["missing", { url: "files/none" }, "HTTP 404"],
])("a %s file changes nothing", async (_, fault, message) => {
  const server = await publish(1, "a");
  const ticket = await contentSyncService.getManifest(3);
  server.answer("POST /content/download-url", () => ({ ...ticket?.index, version: 1, ...fault }));
  await expect(contentSyncService.downloadPackage(3, 1)).rejects.toThrow(message);
  expect(await db.lessonContent.count()).toBe(0);
});

test("a file for another grade or section is refused", async () => {
  await publish(1, "a");
  const fetched = await contentSyncService.fetchPackage(3, 1);
  await expect(contentSyncService.installPackage(3, 2, fetched)).rejects.toThrow("package_mismatch");
  const { url = "", checksum = "" } = (await contentSyncService.getManifest(3))?.index ?? {};
  await expect(contentSyncService.applyIndex(url, checksum, 4)).rejects.toThrow("grade_mismatch");
  await contentSyncService.applyIndex(url, checksum.toUpperCase(), 3);
  expect(await db.lessonContent.count()).toBe(1);
});

test.each([
  ["rising places hold", [10, 20, 30], [10, 20, 30]],
  ["falling ones don't", [10, 30, 20], [0, 1, 2]],
  ["a missing one", [10, undefined, 30], [0, 1, 2]],
  ["a fraction", [0, 1.5, 2], [0, 1, 2]],
])("%s, whatever another subject has", (_, given, expected) => {
  const topics = given.flatMap((planOrder, index) => [
    publishedTopic(`${index}`, { planOrder }),
    publishedTopic(`art ${index}`, { subjectId: "art", planOrder: index * 5 }),
  ]);
  const orders = officialOrders(topics);
  expect(given.map((_, index) => orders.get(`${index}`))).toEqual(expected);
  expect(orders.get("art 2")).toBe(10);
});
