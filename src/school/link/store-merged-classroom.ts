import { refreshActiveClassroomStore } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import type { SchoolContact, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { yearStartOf } from "@/store/rules/academic-years";
import { mySubjectIdsOf } from "@/store/rules/classrooms";
import {
  schoolContactFrom,
  studentSchoolLinkOf,
  withClassroomSchoolLink,
  withSchoolFile,
  withStudentSchoolLink,
} from "@/store/rules/school-link";
import { identityPatchFor } from "@/store/rules/school-merge";
import { normalizeStudentName } from "@/store/rules/student-names";
import { isOvertaken } from "./linked-classrooms";
import type { AcceptedPair } from "./match-students";
import type { KnownPerson } from "./pending-accept";
import type { AcceptScheduleMode } from "./schedule-plan";
import type { AcceptedSchoolOffer, SchoolOffer } from "./school-answers";
import { type SchoolStudent, schoolFileFrom, schoolIdentityOf } from "./school-students";
import {
  addStudents,
  classroomLinkFrom,
  layTimetable,
  SchoolRosterIncomplete,
  type StoredClassroom,
  subjectsOfOffer,
} from "./store-new-classroom";

export type IdentityField = "name" | "nationalCode";

/** Empty texts where a side says nothing. */
type Identity = ReturnType<typeof schoolIdentityOf>;

/** The school and the teacher call one student by different names, or know different codes. */
export interface IdentityQuestion {
  orgStudentId: string;
  studentRecordId: string;
  fields: IdentityField[];
  school: Identity;
  mine: Identity;
}

/** By the school's id of the student. */
export type IdentityAnswers = ReadonlyMap<string, Partial<Record<IdentityField, "school" | "mine">>>;

export async function identityQuestions(
  { roster }: AcceptedSchoolOffer,
  pairs: readonly AcceptedPair[],
): Promise<IdentityQuestion[]> {
  const students = new Map(roster.map((student) => [student.id, student]));
  const questions: IdentityQuestion[] = [];
  for (const { orgStudentId, studentRecordId } of pairs) {
    const student = students.get(orgStudentId);
    const own = student && (await repositories.student.getById(studentRecordId));
    if (!own) continue;
    const school = schoolIdentityOf(student);
    const { ask } = identityPatchFor(own, school, normalizeStudentName);
    if (!ask.length) continue;
    const { firstName, lastName, nationalCode = "" } = own;
    const mine = { firstName, lastName, nationalCode };
    questions.push({ orgStudentId, studentRecordId, fields: ask, school, mine });
  }
  return questions;
}

/**
 * Joins the offer to the teacher's classroom, all of it or nothing: undefined where it can't any more. Her students keep
 * their rows, and so their history.
 */
export async function storeMergedClassroom(
  offer: SchoolOffer,
  answer: AcceptedSchoolOffer,
  merge: {
    classroomId: string;
    pairs: readonly AcceptedPair[];
    scheduleMode: AcceptScheduleMode | undefined;
    persons: readonly KnownPerson[];
    answers?: IdentityAnswers;
  },
): Promise<StoredClassroom | undefined> {
  const { classroomId, pairs, scheduleMode, persons, answers } = merge;
  const students = new Map(answer.roster.map((student) => [student.id, student]));
  const missing = pairs.filter(({ orgStudentId }) => !students.has(orgStudentId)).length;
  if (answer.rosterIncomplete || missing) throw new SchoolRosterIncomplete(missing);

  const stored = await db.transaction("rw", db.classrooms, db.students, db.weeklySchedules, async () => {
    if (await isOvertaken(offer.offerId, classroomId)) return undefined;
    await linkClassroom(offer, answer, classroomId, scheduleMode);
    let paired = 0;
    for (const { orgStudentId, studentRecordId } of pairs) {
      const student = students.get(orgStudentId);
      const row =
        student &&
        (await repositories.student.writeSchoolFields(studentRecordId, (copy) => {
          const choices = answers?.get(orgStudentId);
          const identity = schoolIdentityOf(student);
          const { patch, fromSchool } = identityPatchFor(copy, identity, normalizeStudentName, choices);
          const linked = withStudentSchoolLink(
            { ...copy, ...patch },
            {
              organizationId: offer.organizationId,
              orgStudentId,
              fromSchool,
              schoolContact: lastContactOf(copy, student),
            },
          );
          return withFileOfSchool(linked, student, answer.sealsSchoolFile);
        }));
      if (row) paired++;
    }
    // The classroom may have joined another class of the school before, of whose students no word comes any more.
    for (const own of await repositories.student.getByClassroomId(classroomId)) {
      const link = studentSchoolLinkOf(own);
      const isOfSchool = link?.organizationId === offer.organizationId && !link.departed;
      if (!isOfSchool || students.has(link.orgStudentId)) continue;
      await repositories.student.writeSchoolFields(own.id, (copy) =>
        withStudentSchoolLink(copy, { ...link, departed: "left" }),
      );
    }
    const pairedIds = new Set(pairs.map(({ orgStudentId }) => orgStudentId));
    const others = answer.roster.filter(({ id }) => !pairedIds.has(id));
    const created = await addStudents(offer, answer, classroomId, others, persons);
    const schedule = await layTimetable(classroomId, answer, scheduleMode);
    return { classroomId, created, paired, ...(schedule && { schedule }) };
  });
  if (stored) await refreshActiveClassroomStore();
  return stored;
}

/** A number that an earlier list has brought isn't hers: it gives way to the new list's, but stays where that has none. */
function lastContactOf(own: Student, student: SchoolStudent): SchoolContact {
  const listed = schoolContactFrom(student);
  const earlier = Object.entries(studentSchoolLinkOf(own)?.schoolContact ?? listed);
  const replaced = earlier.filter(([field]) => field in listed || field === "parentPhoneOwner");
  return schoolContactFrom(Object.fromEntries(replaced));
}

/** The school's copy replaces the earlier one, and a school that registers nothing any more removes it. */
export function withFileOfSchool<T extends Parameters<typeof withSchoolFile>[0]>(
  row: T,
  student: SchoolStudent,
  seals: boolean,
): T {
  return seals ? withSchoolFile(row, schoolFileFrom(student, seals)) : row;
}

async function linkClassroom(
  offer: SchoolOffer,
  answer: AcceptedSchoolOffer,
  classroomId: string,
  scheduleMode: AcceptScheduleMode | undefined,
): Promise<void> {
  const written = await repositories.classroom.writeSchoolLink(classroomId, (copy) => {
    const { grade, startYear } = offer.classroom;
    const hasSchoolsYear = grade === copy.grade && (startYear === null || startYear === yearStartOf(copy));
    const mySubjectIds = mySubjectIdsOf(copy) ?? subjectsOfOffer(offer, copy.grade);
    const link = classroomLinkFrom(offer, answer, scheduleMode, hasSchoolsYear);
    return withClassroomSchoolLink({ ...copy, mySubjectIds }, link);
  });
  if (!written) throw new Error("کلاس پیدا نشد");
}
