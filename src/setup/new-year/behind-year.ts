import type { Classroom } from "@/store/core/records";
import { yearStartOf } from "@/store/rules/academic-years";
import { archivedAtOf } from "@/store/rules/classrooms";
import { toJalali } from "@/store/rules/dates";
import { classroomSchoolLinkOf, isSchoolLinkActive } from "@/store/rules/school-link";

export function isSchoolManagedClassroom(classroom: Pick<Classroom, "schoolLink">): boolean {
  return isSchoolLinkActive(classroomSchoolLinkOf(classroom));
}

/** From the first of Tir to the fifteenth of Mehr a new school year is offered: its first Jalali year, else null. */
export function newYearCardYear(date: string): number | null {
  const { jy, jm, jd } = toJalali(date);
  const isOffered = (jm >= 4 && jm < 7) || (jm === 7 && jd <= 15);
  return isOffered ? jy : null;
}

/** Current classrooms of the teacher's own that are still in an earlier year. */
export function classroomsBehindYear(classrooms: readonly Classroom[], year: number): Classroom[] {
  return classrooms.filter((classroom) => {
    if (archivedAtOf(classroom) || isSchoolManagedClassroom(classroom)) return false;
    const start = yearStartOf(classroom);
    return start !== undefined && start < year;
  });
}
