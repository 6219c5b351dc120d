import { teachingService } from "@/lessons/teaching-service";
import { reconcileActiveClassroomAfterSync } from "@/shell/classroom/active-classroom";
import { patchSyncStatus } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import { installAppTriggers } from "./app-triggers";
import { flushPendingNotice, type NoticeOutcome } from "./consent-notice";
import { startSyncEngine } from "./scheduler";
import { appTransport } from "./send/transport";
import { classroomReplacedText } from "./sync-texts";
import type { PullTouched } from "./touched";

export { requestSyncRound } from "./scheduler";

/** Synchronises the application's own database. */
export function startEngine(): Promise<boolean> {
  return startSyncEngine(db, { afterPull: appAfterPull }, installAppTriggers);
}

export async function sendNotice(): Promise<NoticeOutcome> {
  return flushPendingNotice(db, await appTransport(db));
}

/** What the application has to make of other devices' changes. */
export async function appAfterPull({ progress, regraded, classrooms }: PullTouched): Promise<void> {
  const pairs = new Set(progress);
  for (const classroomId of regraded) {
    for (const { subjectId } of await teachingService.getAllProgress(classroomId))
      pairs.add(`${classroomId}|${subjectId}`);
  }
  for (const pair of pairs) {
    const [classroomId = "", subjectId = ""] = pair.split("|");
    // The daily check comes by again.
    await teachingService.recomputeProgress(classroomId, subjectId).catch(() => undefined);
  }
  teachingService.runDailyProgressCheck().catch(() => undefined);

  if (classrooms.size === 0) return;
  const successor = await reconcileActiveClassroomAfterSync();
  if (successor) patchSyncStatus({ classroomNotice: classroomReplacedText(successor.name) });
}
