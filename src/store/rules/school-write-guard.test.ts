import { expect, test } from "vitest";
import { assertSchoolWrite, SchoolWriteViolation } from "./school-write-guard";

test("gives the changed fields that the school may write", () => {
  const stored = {
    id: "s",
    firstName: "علی",
    birthdate: undefined,
    updatedAt: "1",
    extraPhones: [{ number: "1" }],
  };
  const wanted = { id: "s", firstName: "رضا", updatedAt: "2", extraPhones: [{ number: "1" }] };
  expect(assertSchoolWrite("students", stored, wanted)).toEqual(["firstName"]);
  expect(assertSchoolWrite("students", stored, { ...stored, updatedAt: "2" })).toEqual([]);
  expect(assertSchoolWrite("students", wanted, { id: "s", firstName: "رضا", updatedAt: "2" })).toEqual([
    "extraPhones",
  ]);
});

test("refuses every other field, also one taken away", () => {
  const stored = { name: "الف", rotationAnchor: "2026-09-19", branch: "hum" };
  const write = () => assertSchoolWrite("classrooms", stored, { name: "ب", rotationAnchor: "2026-09-26" });
  expect(write).toThrow(SchoolWriteViolation);
  expect(write).toThrow("نوشتن مدرسه روی classrooms: «rotationAnchor، branch» حق تغییر ندارد (M0 §۳.۳)");
  expect(() => assertSchoolWrite("students", { isActive: true }, { isActive: false })).toThrow("«isActive»");
});
