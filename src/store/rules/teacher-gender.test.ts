import { expect, test } from "vitest";
import { teacherGender } from "./teacher-gender";

test("a man is addressed as one only after he has confirmed it", () => {
  expect(teacherGender({ sex: "male" })).toBeUndefined();
  expect(teacherGender({ sex: "male", sexConfirmed: true })).toBe("male");
  expect(teacherGender({ sex: "female" })).toBe("female");
  expect(teacherGender(undefined)).toBeUndefined();
});
