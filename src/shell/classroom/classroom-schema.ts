import { z } from "zod/mini";
import { isCanonicalAcademicYear } from "@/store/rules/academic-years";
import { gradeHasBranches, isSecondaryGrade } from "@/store/rules/grades";

/** The fields that only secondary classes need, for every schema of a classroom. */
export const secondaryClassroomShape = {
  branch: z.optional(z.enum(["math", "exp", "hum", "isl"])),
  mySubjectIds: z.optional(z.array(z.string())),
};

interface SecondaryClassroomValues {
  grade: number;
  branch?: string;
  mySubjectIds?: readonly string[];
}

/** Both rules are tested every time, so that the teacher sees everything that is missing. */
export function refineSecondaryClassroom(
  values: SecondaryClassroomValues,
  report: { addIssue(issue: { code: "custom"; path: [string]; message: string }): void },
): void {
  const refuse = (field: keyof SecondaryClassroomValues, message: string) =>
    report.addIssue({ code: "custom", path: [field], message });
  if (gradeHasBranches(values.grade) && !values.branch) refuse("branch", "رشته را انتخاب کن");
  if (isSecondaryGrade(values.grade) && !values.mySubjectIds?.length)
    refuse("mySubjectIds", "دست‌کم یک درس را که خودت در این کلاس درس می‌دهی انتخاب کن");
}

const GRADE_ERROR = "انتخاب پایه الزامی است";

export const classroomSchema = z
  .object({
    name: z.string().check(z.minLength(2, "نام کلاس الزامی است")),
    grade: z.number(GRADE_ERROR).check(z.minimum(1, GRADE_ERROR), z.maximum(12, GRADE_ERROR)),
    academicYear: z.string().check(z.refine(isCanonicalAcademicYear, "سال تحصیلی را از فهرست انتخاب کن")),
    ...secondaryClassroomShape,
  })
  .check(z.superRefine(refineSecondaryClassroom));

export type ClassroomFormValues = z.infer<typeof classroomSchema>;
