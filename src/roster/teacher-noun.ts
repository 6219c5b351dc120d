import { isSecondaryGrade } from "@/store/rules/grades";

/** How a teacher of this grade is called. */
export function teacherNounFa(grade?: number | null): string {
  return isSecondaryGrade(grade) ? "دبیر" : "معلم";
}

export function teacherInfoTitleFa(grade?: number | null): string {
  return `اطلاعات ${teacherNounFa(grade)}`;
}
