import type { Sex, Teacher } from "@/store/core/records";

export const TEACHER_GENDERS = [
  { value: "female", label: "خانم" },
  { value: "male", label: "آقا" },
] as const;

/** How the teacher is addressed. A stored "male" counts only once the teacher has confirmed it; until then the question is open. */
export function teacherGender(
  teacher: Pick<Teacher, "sex" | "sexConfirmed"> | null | undefined,
): Sex | undefined {
  if (teacher?.sex === "female") return "female";
  return teacher?.sex === "male" && teacher.sexConfirmed === true ? "male" : undefined;
}

export function teacherGenderLabel(gender: Sex | null | undefined): string | undefined {
  return TEACHER_GENDERS.find(({ value }) => value === gender)?.label;
}
