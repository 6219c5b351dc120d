import { expect, test } from "vitest";
import type { Classroom } from "@/store/core/records";
import { SCHOOL_LINK } from "@/testing/school-link";
import { classroomsBehindYear, newYearCardYear } from "./behind-year";

test.each([
  ["2026-06-21", null],
  ["2026-06-22", 1405],
  ["2026-10-07", 1405],
  ["2026-10-08", null],
  ["کلاس 5", null],
])("on %s the new year offered is %s", (date, year) => {
  expect(newYearCardYear(date)).toBe(year);
});

test("only the teacher's own current classrooms stay behind a year", () => {
  const classrooms = [
    { id: "behind", yearStart: 1404 },
    { id: "there", yearStart: 1405 },
    { id: "archived", yearStart: 1403, archivedAt: "2025-07-01T00:00:00.000Z" },
    { id: "school's", yearStart: 1404, schoolLink: SCHOOL_LINK },
    { id: "unlinked", yearStart: 1404, schoolLink: { ...SCHOOL_LINK, unlinkedAt: "2026-05-01" } },
    { id: "unknown" },
  ] as Classroom[];
  expect(classroomsBehindYear(classrooms, 1405).map(({ id }) => id)).toEqual(["behind", "unlinked"]);
});
