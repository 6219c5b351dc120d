import type { ClassroomFormValues } from "@/shell/classroom/classroom-schema";
import type { Classroom } from "@/store/core/records";
import { currentAcademicYearStart, formatAcademicYear, yearStartOf } from "@/store/rules/academic-years";
import { branchOf, mySubjectIdsOf } from "@/store/rules/classrooms";
import { mergeChanges } from "@/store/rules/merge-changes";

/** A classroom as its form shows it. */
export function classroomValuesOf(classroom: Classroom): ClassroomFormValues {
  const mySubjectIds = mySubjectIdsOf(classroom);
  return {
    name: classroom.name,
    grade: classroom.grade,
    academicYear: formatAcademicYear(yearStartOf(classroom) ?? currentAcademicYearStart()),
    branch: branchOf(classroom),
    mySubjectIds: mySubjectIds && [...mySubjectIds],
  };
}

/** What the teacher has changed since the form was opened, on top of what is stored by now. */
export function changedClassroomValues(
  values: ClassroomFormValues,
  opened: ClassroomFormValues,
  stored: Classroom,
): ClassroomFormValues {
  const storedValues = classroomValuesOf(stored);
  const merged = mergeChanges(values, opened, storedValues, ["branch", "mySubjectIds"]);
  if (values.grade === storedValues.grade) return merged;
  // A branch and subjects count only for the grade that they were chosen for.
  const { branch, mySubjectIds } = merged.grade === values.grade ? values : storedValues;
  return { ...merged, branch, mySubjectIds };
}
