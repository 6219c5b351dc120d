import { z } from "zod";
import { isCanonicalAcademicYear } from "@/store/rules/academic-years";
import { gradeHasBranches, isSecondaryGrade } from "@/store/rules/grades";

/** The fields that only secondary classes need, for every schema of a classroom. */
export const secondaryClassroomShape = {
  branch: z.enum(["math", "exp", "hum", "isl"]).optional(),
  mySubjectIds: z.array(z.string()).optional(),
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

export const classroomSchema = z
  .object({
    name: z.string().min(2, "نام کلاس الزامی است"),
    grade: z.number().min(1, "انتخاب پایه الزامی است").max(12),
    academicYear: z.string().refine(isCanonicalAcademicYear, "سال تحصیلی را از فهرست انتخاب کن"),
    ...secondaryClassroomShape,
  })
  .superRefine(refineSecondaryClassroom);
