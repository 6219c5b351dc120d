import { z } from "zod";

export const createNoteSchema = z.object({
  title: z.string().max(100, "عنوان نباید بیشتر از ۱۰۰ کاراکتر باشد").optional(),
  content: z.string().min(1, "متن یادداشت الزامی است").max(500, "یادداشت نباید بیشتر از ۵۰۰ کاراکتر باشد"),
  forPrincipal: z.boolean().optional(),
});
