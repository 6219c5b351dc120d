import { expect, test } from "vitest";
import { errorSentence } from "./error-sentence";

test.each([
  ["an error with a sentence for the teacher", new Error("این کلاس بایگانی است."), "این کلاس بایگانی است."],
  ["a message of the browser", new Error("The quota has been exceeded."), "ذخیره نشد."],
  ["something that is no error", "این کلاس بایگانی است.", "ذخیره نشد."],
])("%s", (_, error, sentence) => {
  expect(errorSentence(error, "ذخیره نشد.")).toBe(sentence);
});
