import type { Classroom, Subject } from "@/store/core/records";
import { branchOf, mySubjectIdsOf } from "./classrooms";

type Missing = null | undefined;
type SubjectPlace = Pick<Subject, "id" | "grade" | "branch">;
type ListedSubject = SubjectPlace & Pick<Subject, "sortOrder" | "deletedAt">;
type GradeAndBranch = { grade: number; branch?: string | null };
type ClassroomSubjects = GradeAndBranch & Pick<Classroom, "mySubjectIds">;

/** Every live subject of the grade and branch, also those that this teacher does not teach. */
export function gradeSubjectsOf<T extends ListedSubject>(
  subjects: readonly T[],
  classroom: GradeAndBranch,
): T[] {
  return subjects
    .filter((subject) => !subject.deletedAt && isOfGradeAndBranch(subject, classroom))
    .sort((a, b) => a.sortOrder - b.sortOrder);
}

/** Deleted subjects count too: a record of one still belongs to its classroom. */
export function isSubjectOfClassroom(subject: SubjectPlace, classroom: ClassroomSubjects | Missing): boolean {
  return !!classroom && isOfGradeAndBranch(subject, classroom) && isMySubjectOf(classroom, subject.id);
}

export function isMySubjectOf(
  classroom: Pick<Classroom, "mySubjectIds"> | Missing,
  subjectId: string,
): boolean {
  return mySubjectIdsOf(classroom)?.includes(subjectId) ?? true;
}

export function subjectsForClassroom<T extends ListedSubject>(
  subjects: readonly T[],
  classroom: ClassroomSubjects,
): T[] {
  return gradeSubjectsOf(subjects, classroom).filter((subject) => isMySubjectOf(classroom, subject.id));
}

function isOfGradeAndBranch(subject: SubjectPlace, classroom: GradeAndBranch): boolean {
  return subject.grade === classroom.grade && (!subject.branch || subject.branch === branchOf(classroom));
}
