import { TeacherError } from "@/store/core/teacher-error";
import type { SchoolErrorCode } from "../link/school-offer-api";
import { schoolErrorText } from "../link/school-texts";

export const HALF_DONE = "کار نیمه ماند؛ دوباره امتحان کن";
export const NOT_STORED = "ثبت نشد؛ دوباره امتحان کن";

/** What the server has refused, for `useWrite`. */
export class SchoolRefusal extends TeacherError {
  constructor(code: SchoolErrorCode) {
    super(schoolErrorText(code));
  }
}
