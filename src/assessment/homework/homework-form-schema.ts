import { z } from "zod/mini";
import { LEVEL_ORDER } from "@/store/rules/homework-levels";

/** The description is no field of the form: an edited homework keeps its own. */
export const homeworkFormSchema = z.object({
  subjectId: z.string().check(z.minLength(1, "انتخاب درس الزامی است")),
  title: z
    .string()
    .check(
      z.minLength(2, "متن تکلیف باید حداقل ۲ کاراکتر باشد"),
      z.maxLength(1000, "متن تکلیف نباید بیشتر از ۱۰۰۰ کاراکتر باشد"),
    ),
  dueDate: z.pipe(
    z.string(),
    z.transform((date) => date || undefined),
  ),
  difficultyLevel: z.enum(LEVEL_ORDER),
});

export function homeworkFault(field: "subjectId" | "title", text: string): string | undefined {
  return homeworkFormSchema.shape[field].safeParse(text).error?.issues[0]?.message;
}
