import { describe, expect, test } from "vitest";
import type { ClassroomSchoolLink, SchoolFile } from "@/store/core/records";
import {
  classroomGradeYearLocked,
  classroomSchoolLinkOf,
  isSchoolLinkActive,
  scheduleBaseOf,
  schoolContactFrom,
  schoolFileOf,
  schoolLockOf,
  studentSchoolLinkOf,
  withClassroomSchoolLink,
  withScheduleBase,
  withSchoolFile,
  withUnlinkedAt,
} from "./school-link";

const link: ClassroomSchoolLink = {
  organizationId: "org",
  orgClassroomId: "org-class",
  organizationName: "دبستان امید",
  linkId: "link",
  assignmentId: "offer",
  kind: "homeroom",
  linkedAt: "2026-09-01T08:00:00.000Z",
};
const classroom = { id: "class", schoolLink: { ...link, fromSchool: ["gradeYear" as const] } };
const student = {
  classroomId: "class",
  schoolLink: { organizationId: "org", orgStudentId: "s", fromSchool: ["name" as const] },
};

/** A record as it may lie in storage, whatever its type promises. */
function stored<T>(value: unknown): T {
  return JSON.parse(JSON.stringify(value));
}

describe("a classroom's link", () => {
  test.each(["organizationId", "orgClassroomId", "linkId", "assignmentId"])("is none without %s", (field) => {
    expect(classroomSchoolLinkOf(stored({ schoolLink: { ...link, [field]: "" } }))).toBeUndefined();
    expect(classroomSchoolLinkOf(stored({ schoolLink: { ...link, [field]: undefined } }))).toBeUndefined();
  });

  test("is read by its rules, however damaged", () => {
    const damaged = {
      ...link,
      organizationName: 5,
      kind: "guest",
      unlinkedAt: "",
      fromSchool: ["gradeYear", "name", "gradeYear"],
      scheduleBase: [7, "1:7:all:math", "1:2:odd:math", "1:2:odd:math", "خراب"],
      later: "field of another version",
    };
    expect(classroomSchoolLinkOf(stored({ schoolLink: damaged }))).toStrictEqual({
      ...link,
      organizationName: "",
      fromSchool: ["gradeYear"],
      scheduleBase: ["1:2:odd:math"],
    });
    expect(classroomSchoolLinkOf(stored({ schoolLink: { ...link, fromSchool: [] } }))).toStrictEqual(link);
    expect([null, "x", [], 5].map((value) => classroomSchoolLinkOf(stored({ schoolLink: value })))).toEqual([
      undefined,
      undefined,
      undefined,
      undefined,
    ]);
  });

  test("gives the same text from whatever order of keys", () => {
    const turned = Object.fromEntries(Object.entries(link).reverse());
    const copy = withClassroomSchoolLink(classroom, stored(turned));
    expect(JSON.stringify(copy.schoolLink)).toBe(JSON.stringify(link));
  });

  test("can be cut and restored", () => {
    const cut = withUnlinkedAt(classroom, "2026-10-01T08:00:00.000Z");
    expect([isSchoolLinkActive(cut.schoolLink), classroomGradeYearLocked(cut)]).toEqual([false, false]);
    expect(withUnlinkedAt(cut)).toStrictEqual(classroom);
    expect(classroomGradeYearLocked(classroom)).toBe(true);
    expect(isSchoolLinkActive(undefined)).toBe(false);
  });

  test("remembers the timetable; a classroom without a link stays as it is", () => {
    const cell = { dayOfWeek: 1, lessonOrder: 2, subjectId: "math", weekParity: null };
    expect(scheduleBaseOf(withScheduleBase(classroom, [cell, cell]).schoolLink)).toEqual([cell]);
    const own = { id: "own", schoolLink: undefined };
    expect([withScheduleBase(own, [cell]), withUnlinkedAt(own, "now")]).toStrictEqual([own, own]);
  });
});

test("a student's link keeps only what it may hold", () => {
  const schoolLink = {
    organizationId: "org",
    orgStudentId: "s",
    fromSchool: ["nationalCode", "grade", "name", "name"],
    departed: "lost",
    schoolContact: { parentName: " مریم " },
  };
  expect(studentSchoolLinkOf(stored({ schoolLink }))).toStrictEqual({
    organizationId: "org",
    orgStudentId: "s",
    fromSchool: ["name", "nationalCode"],
    schoolContact: { parentName: "مریم" },
  });
  expect(studentSchoolLinkOf(stored({ schoolLink: { organizationId: "org" } }))).toBeUndefined();
});

test("the school locks only the fields it keeps, only in its own classroom", () => {
  const locks = [
    schoolLockOf(student, classroom),
    schoolLockOf(student, { ...classroom, id: "other" }),
    schoolLockOf(student, { ...classroom, schoolLink: { ...link, organizationId: "other" } }),
    schoolLockOf(student, withUnlinkedAt(classroom, "2026-10-01T08:00:00.000Z")),
    schoolLockOf({ ...student, schoolLink: { ...student.schoolLink, departed: "left" } }, classroom),
    schoolLockOf({ classroomId: "class" }, classroom),
    schoolLockOf(student, undefined),
    schoolLockOf(undefined, undefined),
  ];
  expect(locks.map(({ name }) => name)).toEqual([true, false, false, false, false, false, false, false]);
  expect(locks.some(({ nationalCode }) => nationalCode)).toBe(false);
});

test.each([
  [
    "a father's phone needs no owner",
    { parentPhone: " 0912 ", parentPhoneOwner: "father" },
    { parentPhone: "0912" },
  ],
  ["an owner needs a phone", { parentPhone: " ", parentPhoneOwner: "mother" }, {}],
  [
    "two further phones at most, blank ones not counted",
    {
      extraPhones: [
        { owner: "mother", number: " " },
        { owner: "aunt", number: "1" },
        { owner: "mother", number: " 2 " },
        null,
        { owner: "student", number: "3" },
        { owner: "father", number: "4" },
      ],
    },
    {
      extraPhones: [
        { owner: "mother", number: "2" },
        { owner: "student", number: "3" },
      ],
    },
  ],
  ["a birthdate in one form only", { birthdate: "2015/01/02" }, {}],
  ["nothing at all", null, {}],
])("a contact: %s", (_, source, contact) => {
  expect(schoolContactFrom(source)).toStrictEqual(contact);
});

test("a school file exists only while it says something", () => {
  const file: SchoolFile = { specialNeeds: ["adhd"], familyStatus: { parentsStatus: "divorced" } };
  const filed = withSchoolFile({ id: "s", schoolFile: undefined }, file);
  expect(schoolFileOf(filed)).toStrictEqual(file);
  expect(withSchoolFile(filed, { specialNeeds: [] })).toStrictEqual({ id: "s" });
  expect(withSchoolFile(filed, null)).toStrictEqual({ id: "s" });
  expect(
    schoolFileOf(stored({ schoolFile: { specialNeeds: "adhd", familyStatus: { notes: "x" } } })),
  ).toBeUndefined();
});
