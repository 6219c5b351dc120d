import { runNewYear } from "@/setup/new-year/run-new-year";
import {
  adoptActiveClassroom,
  getActiveClassroom,
  getActiveClassroomId,
  refreshActiveClassroomStore,
} from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import { now } from "@/store/core/ids";
import type { ClassroomSchoolLink } from "@/store/core/records";
import type { ClassroomInput } from "@/store/repositories/classroom-repository";
import { repositories } from "@/store/repositories/repositories";
import { currentAcademicYearStart, formatAcademicYear } from "@/store/rules/academic-years";
import { archivedAtOf } from "@/store/rules/classrooms";
import {
  gradeHasBranches,
  isSecondaryBranch,
  isSecondaryGrade,
  MAX_GRADE,
  MIN_GRADE,
} from "@/store/rules/grades";
import { encodeScheduleCells } from "@/store/rules/school-schedule";
import { isOvertaken } from "./linked-classrooms";
import type { KnownPerson } from "./pending-accept";
import type { AcceptScheduleMode } from "./schedule-plan";
import { applyAcceptSchedule } from "./schedule-preview";
import type { AcceptedSchoolOffer, SchoolOffer, SchoolRosterStudent } from "./school-answers";
import { addSchoolStudent } from "./school-students";

/** What the acceptance of an offer has written on the device. */
export interface StoredClassroom {
  classroomId: string;
  /** New students. */
  created: number;
  /** The teacher's own students who belong to the school's list now. */
  paired: number;
  /** Lessons written, and those in which the teacher's own stayed. */
  schedule?: { written: number; keptMine: number };
}

export class SchoolRosterIncomplete extends Error {
  override readonly name = "SchoolRosterIncomplete";

  constructor(missing: number) {
    super(`فهرست مدرسه کامل نرسید (${missing} جفت بی ردیف)`);
  }
}

/** The classroom with all that belongs to it, or nothing: undefined where another window has brought the class in. */
export async function storeNewClassroom(
  offer: SchoolOffer,
  answer: AcceptedSchoolOffer,
  options: {
    scheduleMode?: AcceptScheduleMode | undefined;
    persons: readonly KnownPerson[];
    archiveClassroomId?: string | undefined;
  },
): Promise<StoredClassroom | undefined> {
  if (answer.rosterIncomplete) throw new SchoolRosterIncomplete(0);
  const { scheduleMode, persons, archiveClassroomId } = options;
  const id = answer.classroomRecordId || offer.classroom.orgClassroomId;
  const link = classroomLinkFrom(offer, answer, scheduleMode, true);
  const stored = await db.transaction("rw", db.classrooms, db.students, db.weeklySchedules, async () => {
    if (await isOvertaken(offer.offerId, id)) return undefined;
    await repositories.classroom.createFromSchool(id, classroomFrom(offer), link);
    const created = await addStudents(offer, answer, id, answer.roster, persons);
    const schedule = await layTimetable(id, answer, scheduleMode);
    return { classroomId: id, created, paired: 0, ...(schedule && { schedule }) };
  });
  if (!stored) return undefined;
  if (await getActiveClassroom()) await refreshActiveClassroomStore();
  else await adoptActiveClassroom(id);
  if (archiveClassroomId) await archivePredecessor(archiveClassroomId, id);
  return stored;
}

export function classroomLinkFrom(
  offer: SchoolOffer,
  answer: AcceptedSchoolOffer,
  scheduleMode: AcceptScheduleMode | undefined,
  hasSchoolsYear: boolean,
): ClassroomSchoolLink {
  const schoolName = offer.classroom.name.trim();
  return {
    organizationId: offer.organizationId,
    orgClassroomId: offer.classroom.orgClassroomId,
    organizationName: offer.organizationName,
    linkId: answer.linkId,
    assignmentId: offer.offerId,
    kind: offer.kind,
    linkedAt: now(),
    ...(hasSchoolsYear && { fromSchool: ["gradeYear"] }),
    ...(schoolName && { schoolName }),
    ...(answer.schedule && scheduleMode && { scheduleBase: encodeScheduleCells(answer.schedule.cells) }),
  };
}

/** Gives the number of new ones. */
export async function addStudents(
  { organizationId }: SchoolOffer,
  { sealsSchoolFile }: AcceptedSchoolOffer,
  classroomId: string,
  students: readonly SchoolRosterStudent[],
  persons: readonly KnownPerson[],
): Promise<number> {
  const personIds = new Map(persons.map(({ orgStudentId, person }) => [orgStudentId, person]));
  let created = 0;
  for (const student of students) {
    const personId = personIds.get(student.id);
    const place = { organizationId, classroomId, sealsSchoolFile, ...(personId && { personId }) };
    if (await addSchoolStudent(student, place)) created++;
  }
  return created;
}

export async function layTimetable(
  classroomId: string,
  { schedule }: AcceptedSchoolOffer,
  mode: AcceptScheduleMode | undefined,
): Promise<StoredClassroom["schedule"]> {
  if (!schedule || !mode) return undefined;
  const plan = await applyAcceptSchedule(classroomId, schedule, mode);
  return { written: plan.targets.length, keptMine: plan.keptMine.length };
}

/** The subjects of the grade that the offer names; undefined means all. */
export function subjectsOfOffer({ kind, subjectIds }: SchoolOffer, grade: number): string[] | undefined {
  if (kind !== "subject" || !isSecondaryGrade(grade)) return undefined;
  const ofGrade = subjectIds.filter((id) => id.startsWith(`subj_g${grade}_`));
  return ofGrade.length ? ofGrade : undefined;
}

function classroomFrom(offer: SchoolOffer): Omit<ClassroomInput, "rotationAnchor"> {
  const { name, grade: offered, stream, startYear } = offer.classroom;
  const grade = offered !== null && offered >= MIN_GRADE && offered <= MAX_GRADE ? offered : 1;
  const yearStart = startYear ?? currentAcademicYearStart();
  return {
    name: name.trim() || `کلاس ${offer.organizationName}`,
    grade,
    academicYear: formatAcademicYear(yearStart),
    yearStart,
    branch: gradeHasBranches(grade) && isSecondaryBranch(stream) ? stream : undefined,
    mySubjectIds: subjectsOfOffer(offer, grade),
  };
}

/** The new classroom stands, whatever happens here; the teacher can still archive the old one herself. */
export async function archivePredecessor(id: string, successorId: string): Promise<void> {
  try {
    const predecessor = await repositories.classroom.getById(id);
    const successor = await repositories.classroom.getById(successorId);
    if (!predecessor || archivedAtOf(predecessor) || !successor) return;
    const activeId = await getActiveClassroomId();
    await runNewYear([{ classroomId: id, action: "archiveOnly" }], { schedule: false });
    await (activeId === id ? adoptActiveClassroom(successorId) : refreshActiveClassroomStore());
  } catch (error) {
    console.error("Last year's classroom could not be archived", error);
  }
}
