import { expect, test } from "vitest";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { repositories } from "./repositories";

freshDatabase();
const { mergedSession } = repositories;

const create = (...topics: string[]) =>
  mergedSession.create({
    classroomId: "c1",
    sourceItems: topics.map((id) => ({ subjectId: "math", lessonContentId: id, lessonContentTitle: id })),
    mergedPlan: { topic: "کسر", specificObjectives: [], teachingSteps: [], summary: "", estimatedTime: 45 },
    rationale: "",
    focusGuidance: "",
  });

test("a session is found by its first topic while it is active", async () => {
  // In Tehran it is already the next day.
  fixClock("2026-11-08T21:00:00Z");
  await create("t1");
  const session = await create("t1", "t2");
  expect(session).toMatchObject({ isActive: true, confirmedAt: "2026-11-09" });
  expect(await mergedSession.getActiveByPrimaryContent("c1", "t1")).toEqual(session);
  expect(await mergedSession.getActiveByPrimaryContent("c1", "t2")).toBeNull();
  expect(await mergedSession.getActiveByPrimaryContent("c2", "t1")).toBeNull();

  await mergedSession.deactivate(session.id);
  await mergedSession.deactivate("unknown");
  expect(await mergedSession.getActiveByPrimaryContent("c1", "t1")).toBeNull();
  expect(await mergedSession.getActiveByClassroom("c1")).toHaveLength(1);
  expect(await mergedSession.getById(session.id)).toMatchObject({ isActive: false, version: 2 });
});
