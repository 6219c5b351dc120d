import type { Branch, Classroom } from "@/store/core/records";
import { gradeHasBranches, isSecondaryBranch } from "./grades";
import { compareText } from "./text-order";

type Missing = null | undefined;
type ListedClassroom = Pick<Classroom, "id" | "createdAt" | "deletedAt" | "archivedAt" | "grade" | "name">;

const byName = new Intl.Collator("fa");

export function archivedAtOf(classroom: Pick<Classroom, "archivedAt"> | Missing): string | undefined {
  return classroom?.archivedAt;
}

/** A branch left over from an earlier grade counts for nothing. */
export function branchOf(classroom: { grade: number; branch?: string | null } | Missing): Branch | undefined {
  if (!gradeHasBranches(classroom?.grade)) return undefined;
  return isSecondaryBranch(classroom?.branch) ? classroom.branch : undefined;
}

/** No list means that the teacher teaches every subject of the grade. */
export function mySubjectIdsOf(classroom: Pick<Classroom, "mySubjectIds"> | Missing): string[] | undefined {
  return classroom?.mySubjectIds?.length ? classroom.mySubjectIds : undefined;
}

export function withArchivedAt<T extends ListedClassroom>(classroom: T, archivedAt: string): T {
  return { ...classroom, archivedAt };
}

/** Deletes the key: one that is present without a value would still mark the classroom as archived. */
export function withoutArchivedAt<T extends ListedClassroom>(classroom: T): T {
  const copy = { ...classroom };
  delete copy.archivedAt;
  return copy;
}

/** The order in which every screen lists classrooms. */
export function compareClassrooms(a: ListedClassroom, b: ListedClassroom): number {
  return (
    compareText(a.createdAt, b.createdAt) ||
    a.grade - b.grade ||
    byName.compare(a.name, b.name) ||
    compareText(a.id, b.id)
  );
}

/** Neither deleted nor archived. */
export function currentClassroomsOf<T extends ListedClassroom>(classrooms: readonly T[]): T[] {
  return classrooms
    .filter((classroom) => !classroom.deletedAt && archivedAtOf(classroom) === undefined)
    .sort(compareClassrooms);
}
