import { expect, test, vi } from "vitest";
import { teachingService } from "@/lessons/teaching-service";
import { behaviorService } from "@/roster/behavior-service";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { getSyncStatus, patchSyncStatus } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import type { PulledRecord } from "@/store/core/wire";
import { ArchivedClassroomError } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { seedClassroom } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { appAfterPull } from "./app-engine";
import { applyPullPage } from "./pull/apply-pull-page";
import { emptyPullStats } from "./pull-stats";
import { emptyTouched } from "./touched";

freshDatabase();

test("what was taught elsewhere counts here, even when one subject can't be counted", async () => {
  const recompute = vi.spyOn(teachingService, "recomputeProgress").mockRejectedValueOnce(new Error("broken"));
  await repositories.teachingProgress.create({
    classroomId: "c",
    subjectId: "science",
    completedTopics: 0,
    targetTopics: 0,
    status: "onTrack",
  });
  await appAfterPull({ ...emptyTouched(), progress: new Set(["c|math", "c|art"]), regraded: new Set(["c"]) });
  expect(recompute.mock.calls).toEqual([
    ["c", "math"],
    ["c", "art"],
    ["c", "science"],
  ]);
  recompute.mockRestore();
});

test("what came before the page went is counted by the next page, also on a day that was counted", async () => {
  await repositories.appSettings.ensureSettings();
  const { id: classroomId } = await seedClassroom({ grade: 3 });
  await seedTopics(3, "math", ["جمع"]);
  await teachingService.runDailyProgressCheck();
  const lesson: PulledRecord = {
    seq: 1,
    entity: "lessonRecords",
    id: "lesson",
    deleted: false,
    payload: {
      classroomId,
      subjectId: "math",
      lessonContentIds: ["جمع"],
      date: "2026-10-05",
      completed: true,
    },
  };
  const position = { cursor: 0, epoch: 0 };
  const mode = { kind: "normal", known: ["lessonRecords"] } as const;
  await applyPullPage(db, { changes: [lesson] }, position, emptyPullStats(), emptyTouched(), mode);
  await teachingService.runDailyProgressCheck();
  expect(await teachingService.getSubjectProgress(classroomId, "math")).toMatchObject({ completedTopics: 1 });
});

test("a classroom that was deleted elsewhere gives way to another one, and the teacher hears of it", async () => {
  const [gone, next] = [await seedClassroom(), await seedClassroom({ name: "سوم ب", isActive: false })];
  expect(await getActiveClassroomId()).toBe(gone.id);
  await appAfterPull({ ...emptyTouched(), classrooms: new Set([gone.id]) });
  expect(getSyncStatus().classroomNotice).toBeNull();

  await db.classrooms.update(gone.id, { deletedAt: "2026-10-05T06:00:00.000Z" });
  await appAfterPull({ ...emptyTouched(), classrooms: new Set([gone.id]) });
  expect(await getActiveClassroomId()).toBe(next.id);
  expect(getSyncStatus().classroomNotice).toBe("کلاس فعال روی دستگاه دیگری حذف شد؛ «سوم ب» فعال شد");
  patchSyncStatus({ classroomNotice: null });
});

test("a student who comes long after her archived classroom takes no more notes", async () => {
  const archived = await seedClassroom({ archivedAt: "2026-09-22T06:00:00.000Z" });
  const touched = emptyTouched();
  const student: PulledRecord = {
    seq: 1,
    entity: "students",
    id: "sara",
    deleted: false,
    payload: { classroomId: archived.id, firstName: "سارا", lastName: "ژیان" },
  };
  await applyPullPage(db, { changes: [student] }, { cursor: 0, epoch: 0 }, emptyPullStats(), touched, {
    kind: "normal",
    known: ["students"],
  });
  await appAfterPull(touched);
  const note = behaviorService.addNote("sara", "با دقت گوش داد");
  await expect(note).rejects.toThrow(ArchivedClassroomError);
});
