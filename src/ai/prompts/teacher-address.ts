import { repositories } from "@/store/repositories/repositories";
import { teacherGender } from "@/store/rules/teacher-gender";

const LINES = {
  female:
    "معلم: خانم. هر جا به معلم اشاره یا خطاب می‌کنی یا از زبان او می‌نویسی، «خانم معلم» است؛ هرگز «آقای معلم» ننویس.",
  male: "معلم: آقا. هر جا به معلم اشاره یا خطاب می‌کنی یا از زبان او می‌نویسی، «آقای معلم» است؛ هرگز «خانم معلم» ننویس.",
  unknown:
    "معلم: جنسیت نامعلوم. هر جا به معلم اشاره یا خطاب می‌کنی خنثی بنویس («معلم»، «معلم گرامی»)؛ نه «آقای معلم» بنویس نه «خانم معلم».",
};
const GAP = "\n\n";

/** What `withTeacherGender` adds at most. */
export const TEACHER_GENDER_LINE_MAX =
  Math.max(...Object.values(LINES).map((line) => line.length)) + GAP.length;

/** Puts in front of a finished prompt how the model is to address the teacher. */
export async function withTeacherGender(prompt: string): Promise<string> {
  const teacher = await repositories.teacher.getCurrent().catch(() => null);
  return LINES[teacherGender(teacher) ?? "unknown"] + GAP + prompt;
}
