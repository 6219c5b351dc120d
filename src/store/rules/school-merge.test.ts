import { describe, expect, test } from "vitest";
import type { ClassroomSchoolLink, SchoolContact, StudentSchoolLink } from "@/store/core/records";
import { formatAcademicYear } from "./academic-years";
import {
  classroomUpdateFor,
  contactUpdateFor,
  identityPatchFor,
  identityUpdateFor,
  withContactPatch,
} from "./school-merge";
import { normalizeStudentName } from "./student-names";

const student = { firstName: "علی", lastName: "امینی", nationalCode: "0012345678" };

describe("names and national codes", () => {
  const merge = (own: object, school: object, choices?: Parameters<typeof identityPatchFor>[3]) =>
    identityPatchFor(own, school, normalizeStudentName, choices);

  test("agree across keyboards and digits", () => {
    const school = { firstName: " علي ", lastName: "اميني", nationalCode: "۰۰۱۲۳۴۵۶۷۸" };
    expect(merge(student, school)).toEqual({ patch: {}, fromSchool: ["name", "nationalCode"], ask: [] });
  });

  test("fill what the teacher left empty", () => {
    const school = { firstName: " رضا", lastName: "", nationalCode: "۰۰۱-۲۳" };
    expect(merge({ firstName: " ", nationalCode: null }, school)).toEqual({
      patch: { firstName: "رضا", lastName: "", nationalCode: "00123" },
      fromSchool: ["name", "nationalCode"],
      ask: [],
    });
    expect(merge(student, { firstName: " ", lastName: null })).toEqual({
      patch: {},
      fromSchool: [],
      ask: [],
    });
  });

  test("ask where they differ, and follow the answer", () => {
    const school = { firstName: "رضا", lastName: "امینی", nationalCode: "1" };
    expect(merge(student, school).ask).toEqual(["name", "nationalCode"]);
    expect(merge(student, school, { name: "school", nationalCode: "mine" })).toEqual({
      patch: { firstName: "رضا", lastName: "امینی" },
      fromSchool: ["name"],
      ask: [],
    });
  });

  test("keep following the school once taken from it, and only then", () => {
    const school = { firstName: "رضا", lastName: "امینی", nationalCode: "1" };
    const update = (fromSchool?: StudentSchoolLink["fromSchool"]) =>
      identityUpdateFor(
        student,
        { organizationId: "o", orgStudentId: "s", fromSchool },
        school,
        normalizeStudentName,
      );
    expect(update()).toEqual({ patch: {}, fromSchool: [] });
    expect(update(["name"])).toEqual({
      patch: { firstName: "رضا", lastName: "امینی" },
      fromSchool: ["name"],
    });
    expect(update(["nationalCode"])).toEqual({ patch: { nationalCode: "1" }, fromSchool: ["nationalCode"] });
  });
});

describe("contacts", () => {
  const update = (own: object, schoolContact: SchoolContact | undefined, school: object) =>
    contactUpdateFor(own, { organizationId: "o", orgStudentId: "s", schoolContact }, school);

  test.each([
    ["empty: filled", {}, { parentPhone: "1" }, { parentPhone: "2" }],
    ["as the school sent it: follows", { parentPhone: "1" }, { parentPhone: "1" }, { parentPhone: "2" }],
    ["changed by the teacher: stays", { parentPhone: "9" }, { parentPhone: "1" }, undefined],
    [
      "of another owner: stays",
      { parentPhone: "1", parentPhoneOwner: "mother" },
      { parentPhone: "1" },
      undefined,
    ],
    ["without a snapshot: replaced", { parentPhone: "1" }, undefined, { parentPhone: "2" }],
  ])("a phone %s", (_, own, snapshot, patch) => {
    const result = update(own, snapshot, { parentPhone: "2" });
    expect([result.patch, result.changed]).toEqual([patch ?? {}, !!patch]);
    expect(result.snapshot).toEqual({ parentPhone: "2" });
  });

  test("what the school no longer has is removed only where it came from the school", () => {
    const own = { parentName: "مریم", parentPhone: "1", extraPhones: [{ owner: "mother", number: "2" }] };
    const fromSchool = update(own, { parentName: "مریم", parentPhone: "1" }, {});
    expect(withContactPatch({ parentName: "مریم", parentPhone: "1" }, fromSchool.patch)).toStrictEqual({});
    expect(fromSchool.patch).not.toHaveProperty("extraPhones");
    expect(update(own, undefined, {}).changed).toBe(false);
  });
});

describe("a classroom", () => {
  const link: ClassroomSchoolLink = {
    organizationId: "o",
    orgClassroomId: "c",
    organizationName: "",
    linkId: "l",
    assignmentId: "a",
    kind: "homeroom",
    linkedAt: "",
    schoolName: "سوم الف",
  };
  const current = { name: "سوم الف", grade: 3, year: 1405, hasSubjects: false };
  const school = { name: " چهارم الف ", grade: 4, year: 1406 };
  const following: ClassroomSchoolLink = { ...link, fromSchool: ["gradeYear"] };

  test("takes the school's new name unless the teacher gave it one", () => {
    expect(classroomUpdateFor(current, link, school, formatAcademicYear)).toEqual({
      patch: { name: "چهارم الف" },
      schoolName: "چهارم الف",
      gradeHeld: false,
    });
    const renamed = classroomUpdateFor({ ...current, name: "گل‌ها" }, link, school, formatAcademicYear);
    expect([renamed.patch, renamed.schoolName]).toEqual([{}, "چهارم الف"]);
    expect(classroomUpdateFor(current, link, { name: " " }, formatAcademicYear).schoolName).toBe("سوم الف");
  });

  test("follows grade and year where they are the school's, but own subjects hold the grade", () => {
    const years = { yearStart: 1406, academicYear: "۱۴۰۶-۱۴۰۷" };
    const update = (hasSubjects: boolean) =>
      classroomUpdateFor(
        { ...current, hasSubjects },
        following,
        { grade: 4, year: 1406 },
        formatAcademicYear,
      );
    expect(update(false)).toMatchObject({ patch: { grade: 4, ...years }, gradeHeld: false });
    expect(update(true)).toEqual({ patch: years, schoolName: "سوم الف", gradeHeld: true });
  });

  test.each([
    [13, 1300],
    [0, 1600],
    [3.5, 1405.5],
    [null, null],
  ])("ignores grade %s and year %s", (grade, year) => {
    expect(classroomUpdateFor(current, following, { grade, year }, formatAcademicYear).patch).toEqual({});
  });
});
