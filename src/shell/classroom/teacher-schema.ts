import { z } from "zod/mini";

export const teacherSchema = z.object({
  fullName: z.string().check(z.trim(), z.minLength(3, "نام و نام خانوادگی حداقل ۳ کاراکتر باشد")),
  sex: z.enum(["male", "female"], "جنسیت را انتخاب کن"),
});
