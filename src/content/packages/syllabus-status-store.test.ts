import { expect, test } from "vitest";
import { sha256 } from "@/platform/sha256";
import { adoptActiveClassroom, refreshActiveClassroomStore } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { seedClassroom } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { syllabusStatusStore as store } from "./syllabus-status-store";

freshDatabase();

const MANIFEST = "GET /content/manifest";

/** The store is one for the whole page, so each test begins with a switch of classroom. */
async function openClass(grade: number) {
  const { id } = await seedClassroom({ grade, isActive: false });
  await adoptActiveClassroom(id);
}

async function publish(server: ReturnType<typeof installServer>, topics: object[]) {
  const file = JSON.stringify({ grade: 5, topics });
  const checksum = await sha256(new TextEncoder().encode(file));
  const url = URL.createObjectURL(new Blob([file]));
  server.answer(MANIFEST, () => ({ packages: [], index: { url, checksum } }));
}

test.each([
  ["a grade without topics", []],
  [
    "a grade that has only the teacher's own, as after a restore,",
    [{ topic: "مبحث من", source: "local" } as const, { topic: "جمع", editsByTeacher: true }],
  ],
])("%s gets them from the server, once", async (_, own) => {
  await seedTopics(5, "subj_g5_2", own);
  fixClock("2026-11-09T08:00:00+03:30");
  const server = installServer();
  const place = { grade: 5, subjectId: "subj_g5_2", section: 1, chapterNumber: 1 };
  await publish(server, [{ ...place, id: "t1", topic: "کسر", planOrder: 1, pageStart: 1, pageEnd: 2 }]);
  await openClass(5);
  const seen: string[] = [];
  const stop = store.subscribe(() => seen.push(store.getStatus()));
  expect(await Promise.all([store.ensure(), store.ensure(true)])).toEqual(["present", "present"]);
  expect(await store.ensure()).toBe("present");
  stop();
  expect(seen).toEqual(["loading", "present"]);
  expect(server.bodiesOf(MANIFEST)).toHaveLength(1);
});

test("without a network only the teacher asks again", async () => {
  const server = installServer();
  server.disconnect();
  await openClass(5);
  expect(await store.ensure()).toBe("unavailable");
  await publish(server, []);
  expect(await store.ensure()).toBe("unavailable");
  server.answer("POST /device/register", () => ({ deviceId: "device-1", token: "token-1" }));
  expect(await store.ensure(true)).toBe("unpublished");
});

test("the page that asks ahead in vain leaves the question to the next one", async () => {
  const server = installServer();
  server.disconnect();
  await openClass(5);
  await store.prepare();
  server.answer("POST /device/register", () => ({ deviceId: "device-1", token: "token-1" }));
  await publish(server, []);
  expect(await store.ensure()).toBe("unpublished");
});

test("a secondary grade is known to have none, until it is corrected", async () => {
  const server = installServer();
  await openClass(8);
  expect(await store.ensure()).toBe("unpublished");
  expect(server.calls).toEqual([]);
  await seedTopics(5, "subj_g5_2", ["کسر"]);
  await db.classrooms.toCollection().modify({ grade: 5 });
  await refreshActiveClassroomStore();
  expect(await store.ensure()).toBe("present");
});

test("what was asked for the class before is no answer for this one", async () => {
  const server = installServer();
  let answer = () => {};
  server.answer(MANIFEST, () => new Promise((resolve) => (answer = () => resolve({ packages: [] }))));
  await openClass(5);
  const earlier = store.ensure();
  await expect.poll(() => server.bodiesOf(MANIFEST)).toHaveLength(1);
  await openClass(5);
  expect(store.getStatus()).toBe("idle");
  answer();
  expect(await earlier).toBe("idle");
});
