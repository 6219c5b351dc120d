import { browserStorage } from "@/platform/storage";
import { isNonEmptyText, isRecord } from "@/store/rules/untrusted";
import type { AcceptedPair } from "./match-students";
import type { AcceptScheduleMode } from "./schedule-plan";
import type { SchoolOfferDetail } from "./school-answers";

/** A student of the school whom the teacher knows from an earlier year. */
export type KnownPerson = SchoolOfferDetail["knownPersons"][number];

/** An acceptance that the server may have recorded and this device hasn't finished. */
export interface PendingAccept {
  offerId: string;
  mode: "new" | "merge";
  /** Only in "merge". */
  classroomId?: string;
  pairs: AcceptedPair[];
  scheduleMode?: AcceptScheduleMode;
  persons?: KnownPerson[];
  /** Last year's classroom, which the new one follows. */
  archiveClassroomId?: string;
  /** She had tried it in another way before, and that may be what the server has recorded. */
  isChanged?: boolean;
  /** Tells this try from another one of the same. */
  tryId?: string;
}

const keyOf = (offerId: string) => `dorvik-m4b-pending:${offerId}`;

export function readPending(offerId: string): PendingAccept | null {
  const stored = browserStorage.readJson(keyOf(offerId));
  if (!isRecord(stored) || stored.offerId !== offerId || !Array.isArray(stored.pairs)) return null;
  const { mode, classroomId, pairs, scheduleMode, archiveClassroomId, isChanged, tryId } = stored;
  if (mode !== "new" && mode !== "merge") return null;
  const persons = Array.isArray(stored.persons) ? stored.persons.filter(isKnownPerson) : [];
  return {
    offerId,
    mode,
    pairs: pairs.filter(isPair),
    ...(isNonEmptyText(classroomId) && { classroomId }),
    ...(isScheduleMode(scheduleMode) && { scheduleMode }),
    ...(persons.length && { persons }),
    ...(isNonEmptyText(archiveClassroomId) && { archiveClassroomId }),
    ...(isChanged === true && { isChanged }),
    ...(isNonEmptyText(tryId) && { tryId }),
  };
}

export function writePending(pending: PendingAccept): void {
  browserStorage.writeJson(keyOf(pending.offerId), pending);
}

export function removePending(offerId: string): void {
  browserStorage.remove(keyOf(offerId));
}

export function isPair(value: unknown): value is AcceptedPair {
  return isRecord(value) && isNonEmptyText(value.orgStudentId) && isNonEmptyText(value.studentRecordId);
}

function isKnownPerson(value: unknown): value is KnownPerson {
  return isRecord(value) && isNonEmptyText(value.orgStudentId) && isNonEmptyText(value.person);
}

function isScheduleMode(value: unknown): value is AcceptScheduleMode {
  return value === "add" || value === "replace" || value === "keep";
}
