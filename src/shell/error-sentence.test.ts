import { expect, test } from "vitest";
import { TeacherError } from "@/store/core/teacher-error";
import { ArchivedClassroomError, ReadOnlyModeError } from "@/store/core/write-guards";
import { errorSentence } from "./error-sentence";

test.each([
  ["a sentence for the teacher", new TeacherError("کلاس فعال یافت نشد"), "کلاس فعال یافت نشد"],
  [
    "a write in read-only mode",
    new ReadOnlyModeError("students"),
    "فقط‌خواندنی: نوشتن در «students» بسته است",
  ],
  [
    "a write in an archived classroom",
    new ArchivedClassroomError("students", "1"),
    "کلاس بایگانی است و فقط‌خواندنی: نوشتن در «students» بسته است",
  ],
  ["a wrong call in the program", new Error("putUntracked: «students» همگام است"), "ذخیره نشد."],
  ["something that is no error", "کلاس فعال یافت نشد", "ذخیره نشد."],
])("%s", (_, error, sentence) => {
  expect(errorSentence(error, "ذخیره نشد.")).toBe(sentence);
});
