import { getActiveClassroom } from "@/shell/classroom/active-classroom";

/** Gives a request that names no grade the one of the active classroom. Without one it stays as it is. */
export async function withClassroomGrade<T extends { grade?: number | null }>(input: T): Promise<T> {
  if (input.grade !== undefined) return input;
  const grade = (await getActiveClassroom().catch(() => undefined))?.grade;
  return grade === undefined ? input : { ...input, grade };
}
