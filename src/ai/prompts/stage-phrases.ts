import { toPersianDigits } from "@/store/rules/digits";
import { gradeOrdinalFa, isSecondaryGrade, type SchoolStage, schoolStageOf } from "@/store/rules/grades";

type Grade = number | null | undefined;

const TEACHERS: Readonly<Record<SchoolStage, string>> = {
  elementary: "معلم ابتدایی ایرانی",
  lowerSecondary: "دبیر متوسطه‌ی اول ایرانی",
  upperSecondary: "دبیر متوسطه‌ی دوم (دبیرستان) ایرانی",
};

export function stageTeacherFa(grade: Grade): string {
  return TEACHERS[schoolStageOf(grade)];
}

/** Follows a prompt's first sentence, with a line break of its own. Models write for small children unless they are told. */
export function stageAgeLine(grade: Grade): string {
  if (grade == null || !isSecondaryGrade(grade)) return "";
  const ages = `${toPersianDigits(grade + 5)} تا ${toPersianDigits(grade + 6)} سال`;
  return `\nدانش‌آموزان این کلاس نوجوان‌اند (پایه‌ی ${gradeOrdinalFa(grade)}، حدود ${ages})؛ لحن و مثال‌ها مناسب همین سن باشد، نه کودکانه.`;
}

/** An elementary grade is written as the caller writes it. */
export function stageStudentsFa(grade: number, gradeText: string): string {
  const stage = schoolStageOf(grade);
  if (stage === "elementary") return `دانش‌آموزان پایه ${gradeText} دبستان`;
  const stageName = stage === "lowerSecondary" ? "متوسطه‌ی اول" : "متوسطه‌ی دوم";
  return `دانش‌آموزان پایه‌ی ${gradeOrdinalFa(grade)} ${stageName}`;
}

/** In words up to the sixth grade, which the prompts for elementary classes were written for. */
export function gradeWordFa(grade: number): string {
  return schoolStageOf(grade) === "elementary" ? gradeOrdinalFa(grade) : String(grade);
}
