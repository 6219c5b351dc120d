import { db } from "@/store/core/db";
import { assertTeacherWriteAllowed } from "@/store/core/write-guards";
import { createId } from "@/store/rules/create-id";
import { classroomSchoolLinkOf, isSchoolLinkActive } from "@/store/rules/school-link";
import { completeRoster } from "./complete-roster";
import { isOvertaken, linkedClassrooms } from "./linked-classrooms";
import type { AcceptedPair } from "./match-students";
import {
  type KnownPerson,
  type PendingAccept,
  readPending,
  removePending,
  writePending,
} from "./pending-accept";
import type { AcceptScheduleMode } from "./schedule-plan";
import type { AcceptedSchoolOffer, SchoolOffer } from "./school-answers";
import { type SchoolErrorCode, schoolOfferApi } from "./school-offer-api";
import {
  type IdentityAnswers,
  type IdentityQuestion,
  identityQuestions,
  storeMergedClassroom,
} from "./store-merged-classroom";
import { archivePredecessor, type StoredClassroom, storeNewClassroom } from "./store-new-classroom";

export interface AcceptQuestions {
  kind: "questions";
  result: AcceptedSchoolOffer;
  questions: IdentityQuestion[];
  classroomId: string;
  pairs: AcceptedPair[];
  scheduleMode: AcceptScheduleMode | undefined;
  persons: KnownPerson[];
}

export type AcceptDone = { kind: "done" } & StoredClassroom;

export type AcceptOutcome =
  | AcceptDone
  | AcceptQuestions
  /** Another device of the teacher was quicker; the classroom comes from there. */
  | { kind: "elsewhere" }
  | { kind: "error"; error: SchoolErrorCode };

/*
 * The server first, then the device. What the server has accepted, or may have, is remembered until the device has
 * all of it: whatever goes wrong in between, `resumeIfPending` finishes it. Every step can be taken twice.
 */

/** Throws when the device can't store the classroom: then it is half accepted. */
export async function acceptAsNewClass(
  offer: SchoolOffer,
  scheduleMode: AcceptScheduleMode = "add",
  options: { persons?: KnownPerson[]; archiveClassroomId?: string | undefined } = {},
): Promise<AcceptOutcome> {
  const { persons = [], archiveClassroomId } = options;
  const pending: PendingAccept = {
    offerId: offer.offerId,
    mode: "new",
    pairs: [],
    scheduleMode,
    ...(persons.length && { persons }),
    ...(archiveClassroomId && { archiveClassroomId }),
  };
  return send(offer, pending);
}

/** Throws when the device can't store what was accepted: then it is half accepted. */
export async function acceptAsMerge(
  offer: SchoolOffer,
  classroomId: string,
  pairs: AcceptedPair[],
  scheduleMode: AcceptScheduleMode = "add",
  knownPersons: readonly KnownPerson[] = [],
): Promise<AcceptOutcome> {
  const persons = personsForAccept(knownPersons, pairs);
  const pending: PendingAccept = {
    offerId: offer.offerId,
    mode: "merge",
    classroomId,
    pairs,
    scheduleMode,
    ...(persons.length && { persons }),
  };
  return send(offer, pending);
}

/** Goes on after "questions", which it gives back as long as there are no answers. */
export async function finishMerge(
  offer: SchoolOffer,
  asked: AcceptQuestions,
  answers?: IdentityAnswers,
): Promise<AcceptOutcome> {
  const { result, questions, classroomId, scheduleMode } = asked;
  if (questions.length && !answers && !(await isOvertaken(offer.offerId, classroomId))) return asked;
  const stored = await storeMergedClassroom(offer, result, { ...asked, answers });
  if (!stored) return acceptAsNewClass(offer, scheduleMode, { persons: result.knownPersons });
  removePending(offer.offerId);
  return { kind: "done", ...stored };
}

/** Null when there is nothing to finish. */
export async function resumeIfPending(offer: SchoolOffer): Promise<AcceptOutcome | null> {
  const pending = readPending(offer.offerId);
  if (!pending || offer.status !== "accepted") return null;
  const detail = await schoolOfferApi.detail(offer.offerId);
  if (!detail.ok) return { kind: "error", error: detail.error };
  const links = await schoolOfferApi.links();
  const link =
    links.ok &&
    links.data.find(
      ({ orgClassroomId, organizationId }) =>
        orgClassroomId === offer.classroom.orgClassroomId && organizationId === offer.organizationId,
    );
  if (!link) return null;
  const { linkId, classroomRecordId } = link;
  const own = await db.classrooms.get(classroomRecordId);
  const isJoined = classroomSchoolLinkOf(own)?.linkId === linkId;
  const { mode, classroomId = classroomRecordId } = pending;
  const isOurs = mode === "new" ? !own : classroomId === classroomRecordId;
  // The server knows only the first of the two ways that she has tried. The last one counts.
  if (!isJoined && !isOurs && pending.isChanged) return send(offer, pending);
  // All of a class is stored at once. What stands here already, or joins another classroom, is another device's doing.
  if (isJoined || !isOurs) {
    const { archiveClassroomId } = pending;
    // The page may have been closed as soon as the new class stood. Another device may have joined last year's instead.
    if (isJoined && archiveClassroomId && archiveClassroomId !== classroomRecordId)
      await archivePredecessor(archiveClassroomId, classroomRecordId);
    removePending(offer.offerId);
    return { kind: "elsewhere" };
  }
  const complete = await completeRoster({ ...detail.data, linkId, classroomRecordId });
  if (!complete.ok) return { kind: "error", error: complete.error };
  // Whoever has left the school's list since then stays the teacher's own.
  const listed = new Set(complete.data.roster.map(({ id }) => id));
  const pairs = pending.pairs.filter(({ orgStudentId }) => listed.has(orgStudentId));
  return finish(offer, complete.data, { ...pending, pairs });
}

export async function declineOffer(
  offer: SchoolOffer,
): Promise<{ ok: true } | { ok: false; error: SchoolErrorCode }> {
  const result = await schoolOfferApi.decline(offer.offerId);
  return result.ok ? { ok: true } : result;
}

/** A pair says already who the student is. */
export function personsForAccept(
  knownPersons: readonly KnownPerson[],
  pairs: readonly AcceptedPair[] = [],
): KnownPerson[] {
  const paired = new Set(pairs.map(({ orgStudentId }) => orgStudentId));
  return knownPersons
    .filter(({ orgStudentId }) => !paired.has(orgStudentId))
    .map(({ orgStudentId, person }) => ({ orgStudentId, person }));
}

async function send(offer: SchoolOffer, pending: PendingAccept): Promise<AcceptOutcome> {
  // Afterwards it would be too late: the server has accepted what the device may not store.
  assertTeacherWriteAllowed(db.classrooms);
  const { offerId, mode, classroomId, pairs, persons } = pending;
  // Another window may have brought the class in. The server would let this device accept it once more.
  const linked = await linkedClassrooms();
  if (linked.some(({ link }) => link.assignmentId === offerId && isSchoolLinkActive(link))) {
    removePending(offerId);
    return { kind: "elsewhere" };
  }
  const earlier = readPending(offerId);
  const isChanged = earlier && (earlier.isChanged || earlier.classroomId !== classroomId);
  const tryId = createId();
  writePending({ ...pending, ...(isChanged && { isChanged }), tryId });
  const result = await schoolOfferApi.accept(offerId, {
    mode,
    ...(classroomId && { classroomRecordId: classroomId }),
    pairs,
    ...(persons && {
      persons: persons.map(({ orgStudentId, person }) => ({ orgStudentId, personId: person })),
    }),
  });
  if (result.ok) return finish(offer, result.data, pending);

  const { error } = result;
  const isRefused = error !== "offline" && error !== "unknown";
  if (error === "already_accepted" || error === "offer_not_found") removePending(offerId);
  else if (isRefused && readPending(offerId)?.tryId === tryId) {
    // Only this try was refused. The answer to an earlier one may have got lost, and a later one may be on its way.
    if (earlier) writePending(earlier);
    else removePending(offerId);
  }
  return error === "already_accepted" ? { kind: "elsewhere" } : { kind: "error", error };
}

async function finish(
  offer: SchoolOffer,
  answer: AcceptedSchoolOffer,
  pending: PendingAccept,
): Promise<AcceptOutcome> {
  const complete = await completeRoster(answer);
  if (!complete.ok) return { kind: "error", error: complete.error };
  const result = complete.data;
  const { mode, pairs, scheduleMode, persons = [], archiveClassroomId } = pending;
  if (mode === "merge") {
    const classroomId = pending.classroomId ?? result.classroomRecordId;
    const questions = await identityQuestions(result, pairs);
    const merge = { result, questions, classroomId, pairs, scheduleMode, persons };
    return finishMerge(offer, { kind: "questions", ...merge });
  }
  const stored = await storeNewClassroom(offer, result, { scheduleMode, persons, archiveClassroomId });
  removePending(offer.offerId);
  return stored ? { kind: "done", ...stored } : { kind: "elsewhere" };
}
