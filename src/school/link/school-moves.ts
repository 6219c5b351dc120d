import { db } from "@/store/core/db";
import type { Student } from "@/store/core/records";
import { studentSchoolLinkOf } from "@/store/rules/school-link";
import { isNonEmptyText } from "@/store/rules/untrusted";
import type { SchoolChange } from "./school-answers";
import { createStoredList } from "./stored-list";

/** A student whom the school has put into another of the teacher's classrooms, until she adds her there. */
export interface SchoolMove {
  organizationId: string;
  orgStudentId: string;
  /** The row in the old classroom. */
  fromStudentId: string;
  toClassroomId: string;
  /** Of that classroom, as it was then. */
  linkId?: string;
  /** What the school has said of her last: nothing reaches the old row any more. */
  latest?: { change: SchoolChange; sealsSchoolFile: boolean };
}

const stored = createStoredList(
  () => `dorvik-m5b-school-moves:${db.name}`,
  (value): value is Record<string, unknown> & SchoolMove =>
    isNonEmptyText(value.orgStudentId) && isNonEmptyText(value.toClassroomId),
);

type MovedStudent = Pick<SchoolMove, "orgStudentId" | "toClassroomId">;

const isSameMove = (a: MovedStudent, b: MovedStudent) =>
  a.orgStudentId === b.orgStudentId && a.toClassroomId === b.toClassroomId;

export const schoolMoves = {
  list: stored.list,
  subscribe: stored.subscribe,

  /** False when the move is listed already: then it only takes over what is new about the student. */
  add(move: SchoolMove): boolean {
    const moves = stored.list();
    const isNew = !moves.some((listed) => isSameMove(listed, move));
    stored.write(
      isNew ? [...moves, move] : moves.map((listed) => (isSameMove(listed, move) ? move : listed)),
    );
    return isNew;
  },

  remove(...gone: readonly MovedStudent[]): void {
    const moves = stored.list();
    const left = moves.filter((move) => !gone.some((other) => isSameMove(move, other)));
    if (left.length < moves.length) stored.write(left);
  },
};

/** The same on every device of the teacher, so that a student can't come twice. */
export function movedStudentId({ orgStudentId, toClassroomId }: MovedStudent): string {
  return `${orgStudentId}-to-${toClassroomId}`;
}

/** Whether the row was made from the school's list, or when the school moved the student to this classroom. */
export function isFromSchool(student: Student): boolean {
  const { orgStudentId } = studentSchoolLinkOf(student) ?? {};
  if (!orgStudentId) return false;
  const movedId = movedStudentId({ orgStudentId, toClassroomId: student.classroomId });
  return student.id === orgStudentId || student.id === movedId;
}
