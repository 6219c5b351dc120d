import type { Sex, Teacher } from "@/store/core/records";

/** How the teacher is addressed. A stored "male" counts only once the teacher has confirmed it; until then the question is open. */
export function teacherGender(
  teacher: Pick<Teacher, "sex" | "sexConfirmed"> | null | undefined,
): Sex | undefined {
  if (teacher?.sex === "female") return "female";
  return teacher?.sex === "male" && teacher.sexConfirmed === true ? "male" : undefined;
}

export function teacherGenderLabel(gender: Sex | null | undefined): string | undefined {
  if (gender === "female") return "خانم";
  return gender === "male" ? "آقا" : undefined;
}
