import { expect, test } from "vitest";
import { classroomSchema } from "./classroom-schema";
import { teacherSchema } from "./teacher-schema";

const classroom = { name: "امید", grade: 4, academicYear: "۱۴۰۵-۱۴۰۶" };

test.each([
  ["an elementary class", {}, []],
  ["no grade yet", { grade: 0 }, ["grade"]],
  ["a year in Latin digits", { academicYear: "1405-1406" }, ["academicYear"]],
  ["a secondary class without own subjects", { grade: 8, mySubjectIds: [] }, ["mySubjectIds"]],
  ["a class with branches lacks both", { grade: 11 }, ["branch", "mySubjectIds"]],
  ["whatever else is wrong", { name: "ا", grade: 11 }, ["name", "branch", "mySubjectIds"]],
  ["a complete one", { grade: 11, branch: "hum", mySubjectIds: ["subj_g11_hum_3"] }, []],
  ["an unknown branch", { grade: 11, branch: "art", mySubjectIds: ["a"] }, ["branch"]],
])("classroom form: %s", (_, values, refused) => {
  const { error } = classroomSchema.safeParse({ ...classroom, ...values });
  expect(error?.issues.map((issue) => issue.path[0]) ?? []).toEqual(refused);
});

test.each([[undefined], [0], [13]])("the grade %s is none to go on with", (grade) => {
  const { error } = classroomSchema.safeParse({ ...classroom, grade, branch: "math", mySubjectIds: ["a"] });
  expect(error?.issues.map((issue) => issue.message)).toEqual(["انتخاب پایه الزامی است"]);
});

test("the teacher's name counts without the spaces around it", () => {
  expect(teacherSchema.parse({ fullName: "  سارا ", sex: "female" }).fullName).toBe("سارا");
  const { error } = teacherSchema.safeParse({ fullName: " سا  " });
  expect(error?.issues.map((issue) => issue.message)).toEqual([
    "نام و نام خانوادگی حداقل ۳ کاراکتر باشد",
    "جنسیت را انتخاب کن",
  ]);
});
