import { z } from "zod";

export const teacherSchema = z.object({
  fullName: z.string().trim().min(3, "نام و نام خانوادگی حداقل ۳ کاراکتر باشد"),
  sex: z.enum(["male", "female"], "جنسیت را انتخاب کن"),
});
