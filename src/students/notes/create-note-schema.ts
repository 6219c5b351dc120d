import { z } from "zod/mini";

export const createNoteSchema = z.object({
  title: z.optional(z.string().check(z.maxLength(100, "عنوان نباید بیشتر از ۱۰۰ کاراکتر باشد"))),
  content: z
    .string()
    .check(
      z.minLength(1, "متن یادداشت الزامی است"),
      z.maxLength(500, "یادداشت نباید بیشتر از ۵۰۰ کاراکتر باشد"),
    ),
  forPrincipal: z.optional(z.boolean()),
});
