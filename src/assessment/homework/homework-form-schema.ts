import { z } from "zod/mini";
import { LEVEL_ORDER } from "@/store/rules/homework-levels";

const optionalText = (text: z.ZodMiniString) =>
  z.optional(
    z.pipe(
      text,
      z.transform((typed) => typed || undefined),
    ),
  );

export const homeworkFormSchema = z.object({
  subjectId: z.string().check(z.minLength(1, "انتخاب درس الزامی است")),
  title: z
    .string()
    .check(
      z.minLength(2, "متن تکلیف باید حداقل ۲ کاراکتر باشد"),
      z.maxLength(1000, "متن تکلیف نباید بیشتر از ۱۰۰۰ کاراکتر باشد"),
    ),
  description: optionalText(z.string().check(z.maxLength(500))),
  dueDate: optionalText(z.string()),
  difficultyLevel: z.optional(z.enum(LEVEL_ORDER)),
});

export function homeworkFault(field: "subjectId" | "title", text: string): string | undefined {
  return homeworkFormSchema.shape[field].safeParse(text).error?.issues[0]?.message;
}
