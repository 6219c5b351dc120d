import { createListeners } from "@/platform/listeners";
import { db } from "@/store/core/db";
import { isReadOnlyMode } from "@/store/core/write-guards";
import { getActiveClassroomSnapshot, isArchivedClassroom } from "./active-classroom";
import { getPendingWork, onPendingWorkChange, type PendingWorkEntry } from "./pending-work";

/** Input that outlives its screen. Unlike pending work it holds up no synchronisation, which would stand still for good. */
export interface KeptWork {
  isOf(classroomId: string): boolean;
  /** Asked at every look: what was today's is yesterday's in the morning. */
  label(): string;
  forget(): void;
}

const keptWork = new Set<KeptWork>();
const listeners = createListeners();

export function keepWork(work: KeptWork): void {
  if (keptWork.has(work)) return;
  keptWork.add(work);
  listeners.tell();
}

export function releaseWork(work: KeptWork): void {
  if (keptWork.delete(work)) listeners.tell();
}

/** For a switch that the teacher has confirmed. */
export function forgetKeptWork(): void {
  for (const work of [...keptWork]) work.forget();
}

/** For when a screen goes: nobody could ever finish this work. */
export function forgetUnstorableWork(): void {
  for (const work of [...keptWork]) if (!canBeStored(work)) work.forget();
}

/** All that a switch of classroom or an update would abandon. */
export function getUnfinishedWork(): Pick<PendingWorkEntry, "label">[] {
  const kept = [...keptWork].filter(canBeStored).map((work) => ({ label: work.label() }));
  return [...getPendingWork(), ...kept];
}

export function hasUnfinishedWork(): boolean {
  return getUnfinishedWork().length > 0;
}

export function onUnfinishedWorkChange(listener: () => void): () => void {
  const stopPending = onPendingWorkChange(listener);
  const stopKept = listeners.add(listener);
  return () => {
    stopPending();
    stopKept();
  };
}

/** Its classroom may have been deleted or archived meanwhile. */
function canBeStored(work: KeptWork): boolean {
  if (isReadOnlyMode(db.name)) return false;
  const { classrooms, isHydrated } = getActiveClassroomSnapshot();
  return !isHydrated || classrooms.some((each) => work.isOf(each.id) && !isArchivedClassroom(each));
}
