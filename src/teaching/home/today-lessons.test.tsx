import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { adoptActiveClassroom } from "@/shell/classroom/active-classroom";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedClassroom, seedLessons, seedSubjects } from "@/testing/seed";
import { TodayLessons } from "./today-lessons";

freshDatabase();

const SATURDAY = "2026-11-07";
const NEXT_SATURDAY = "2026-11-14";

test.each([
  ["an odd week", SATURDAY, "ریاضی"],
  ["an even week", NEXT_SATURDAY, "هنر"],
  ["a Thursday", "2026-11-12", "امروز کلاس نداری"],
  ["an official holiday", "2027-03-27", "امروز کلاس نداری"],
])("%s shows its own lessons", async (_, day, text) => {
  const classroom = await seedClassroom({ grade: 3, rotationAnchor: SATURDAY });
  await adoptActiveClassroom(classroom.id);
  await seedSubjects(3);
  const place = { dayOfWeek: 1, lessonOrder: 1 };
  await seedLessons(classroom, [
    { ...place, subjectId: "subj_g3_2", weekParity: "odd" },
    { ...place, subjectId: "subj_g3_7", weekParity: "even" },
  ]);
  render(<TodayLessons today={day} />);
  await expect.element(page.getByText(text)).toBeVisible();
  expect(page.getByRole("listitem").all().length).toBeLessThan(2);
});

test("a class without a timetable is led to it", async () => {
  await adoptActiveClassroom((await seedClassroom()).id);
  render(<TodayLessons today={SATURDAY} />);
  await expect.element(page.getByRole("link", { name: "تنظیم برنامه هفتگی" })).toBeVisible();
});
