import { TeacherError } from "@/store/core/teacher-error";

/** The file can't be read as a class list. Its message tells the teacher why. */
export class CsvReadError extends TeacherError {
  override readonly name = "CsvReadError";
}
