import { refreshActiveClassroomStore } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import type { Classroom, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { archivedAtOf } from "@/store/rules/classrooms";
import {
  classroomSchoolLinkOf,
  isSchoolLinkActive,
  scheduleBaseOf,
  schoolContactFrom,
  schoolFileOf,
  studentSchoolLinkOf,
} from "@/store/rules/school-link";
import { type SchoolSchedule, sameScheduleCells } from "@/store/rules/school-schedule";
import { personIdOf } from "@/store/rules/student-identity";
import { fullNameOf } from "@/store/rules/student-names";
import { followStudent } from "./apply-changes";
import { linkedClassrooms } from "./linked-classrooms";
import { movedStudentId, type SchoolMove, schoolMoves } from "./school-moves";
import { schoolSchedules } from "./school-schedules";

/** A timetable of the school that the teacher hasn't taken over yet. */
export interface ScheduleCard {
  classroomId: string;
  className: string;
  organizationName: string;
  linkId: string;
  next: SchoolSchedule;
  /** No timetable of the school was taken over before. */
  firstTime: boolean;
}

export interface MoveCard {
  move: SchoolMove;
  studentName: string;
  fromClassName: string;
  toClassName: string;
}

export async function readScheduleCards(): Promise<ScheduleCard[]> {
  return (await linkedClassrooms()).flatMap(({ classroom, link }) => {
    const { linkId, organizationName } = link;
    const next = isSchoolLinkActive(link) && schoolSchedules.read(linkId);
    if (!next || schoolSchedules.isPostponed(linkId, next)) return [];
    if (sameScheduleCells(next.cells, scheduleBaseOf(link))) return [];
    const firstTime = link.scheduleBase === undefined;
    return {
      classroomId: classroom.id,
      className: classroom.name,
      organizationName,
      linkId,
      next,
      firstTime,
    };
  });
}

/** Forgets the moves that can't be made any more. Those into a classroom that is archived or cut off from its school wait. */
export async function readMoveCards(): Promise<MoveCard[]> {
  const cards: MoveCard[] = [];
  const gone: SchoolMove[] = [];
  for (const move of schoolMoves.list()) {
    const open = await openMove(move);
    const from = open && (await db.classrooms.get(open.student.classroomId));
    if (!from) gone.push(move);
    else if (open.isLinked && !archivedAtOf(open.target)) {
      const studentName = fullNameOf(open.student).trim();
      cards.push({ move, studentName, fromClassName: from.name, toClassName: open.target.name });
    }
  }
  if (gone.length) schoolMoves.remove(...gone);
  return cards;
}

/** False when the student stands in the new classroom already, or can't come there any more. */
export async function addMovedStudent(move: SchoolMove): Promise<boolean> {
  const created = await db.transaction("rw", db.classrooms, db.students, async () => {
    const open = await openMove(move);
    if (!open?.isLinked) return false;
    const { student, target } = open;
    const { organizationId, orgStudentId } = move;
    const { fromSchool, schoolContact } = studentSchoolLinkOf(student) ?? {};
    const { firstName, lastName, nationalCode } = student;
    const outcome = await repositories.student.createFromSchool(
      movedStudentId(move),
      {
        classroomId: target.id,
        firstName,
        lastName,
        ...(nationalCode && { nationalCode }),
        ...schoolContactFrom(student),
        personId: personIdOf(student),
      },
      {
        organizationId,
        orgStudentId,
        ...(fromSchool && { fromSchool }),
        ...(schoolContact && { schoolContact }),
      },
      schoolFileOf(student),
    );
    return outcome.created;
  });
  schoolMoves.remove(move);
  if (created) await refreshActiveClassroomStore();
  return created;
}

/** The student as the school has her now. A row that the teacher has deleted in the old classroom still says who she is. */
async function openMove(
  move: SchoolMove,
): Promise<{ student: Student; target: Classroom; isLinked: boolean } | undefined> {
  const { organizationId, orgStudentId, fromStudentId, toClassroomId, linkId, latest } = move;
  const target = await repositories.classroom.getById(toClassroomId);
  const link = classroomSchoolLinkOf(target);
  if (!target || link?.organizationId !== organizationId) return undefined;
  // The classroom has joined another class of the school since.
  if (linkId && linkId !== link.linkId) return undefined;
  const student = await db.students.get(fromStudentId);
  if (!student || (await db.students.get(movedStudentId(move)))) return undefined;
  const classmates = await repositories.student.getByClassroomId(toClassroomId);
  const isThere = classmates.some((classmate) => {
    const own = studentSchoolLinkOf(classmate);
    return own?.organizationId === organizationId && own.orgStudentId === orgStudentId;
  });
  if (isThere) return undefined;
  const followed = latest && followStudent(student, latest.change, latest.sealsSchoolFile).row;
  return { student: followed ?? student, target, isLinked: isSchoolLinkActive(link) };
}
