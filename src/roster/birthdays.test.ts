import { expect, test } from "vitest";
import { computeUpcomingBirthdays, daysUntilBirthday } from "./birthdays";

test.each([
  ["2016-12-28", "2026-12-28", 0],
  ["2016-01-02", "2026-12-28", 5],
  ["2016-12-27", "2026-12-28", 364],
  ["2016-02-29", "2027-03-01", 0],
  ["2016-02-29", "2028-02-29", 0],
  ["2016/12/30", "2026-12-28", undefined],
  [undefined, "2026-12-28", undefined],
])("born on %s, %s: %s days to go", (birthdate, today, days) => {
  expect(daysUntilBirthday(birthdate, today)).toBe(days);
});

test("the week's birthdays of active students, the nearest first", () => {
  const student = (id: string, birthdate: string, isActive = true) => ({
    id,
    firstName: id,
    lastName: "",
    birthdate,
    isActive,
  });
  const students = [
    student("in seven days", "2016-11-16"),
    student("in eight days", "2016-11-17"),
    student("today", "2015-11-09"),
    student("inactive", "2015-11-09", false),
  ];
  const upcoming = computeUpcomingBirthdays(students, "2026-11-09", 7);
  expect(upcoming.map(({ studentId, daysUntil }) => [studentId, daysUntil])).toEqual([
    ["today", 0],
    ["in seven days", 7],
  ]);
  expect(upcoming[0]).toMatchObject({ isToday: true, displayDate: "۱۸ آبان" });
});
