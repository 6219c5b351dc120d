import { expect, test } from "vitest";
import { TEACHER_WEEK_PALETTE } from "@/shell/print/palettes";
import { createBaseEntity } from "@/store/core/ids";
import type { Classroom, WeeklySchedule, WeekParity } from "@/store/core/records";
import { buildTeacherWeek, type TeacherWeek } from "@/timetable/model/teacher-week";
import { classColorFor, generateTeacherWeekPdf, renderTeacherWeek } from "./teacher-week-pdf";

type Lesson = [classroom: number, day: number, order: number, parity?: WeekParity];

function weekOf(names: readonly string[], lessons: readonly Lesson[]): TeacherWeek {
  const classrooms = names.map(
    (name, index): Classroom => ({
      ...createBaseEntity(),
      id: `class-${index}`,
      createdAt: `2026-09-${10 + index}`,
      name,
      grade: 10,
      academicYear: "1405-1406",
      yearStart: 1405,
      isActive: false,
    }),
  );
  const schedules = lessons.map(
    ([classroom, dayOfWeek, lessonOrder, weekParity]): WeeklySchedule => ({
      ...createBaseEntity(),
      classroomId: `class-${classroom}`,
      dayOfWeek,
      lessonOrder,
      subjectId: "social",
      ...(weekParity && { weekParity }),
    }),
  );
  const subjects = [{ id: "social", name: "مطالعات اجتماعی" }];
  return buildTeacherWeek({ classrooms, schedules, subjects, now: new Date(2026, 10, 9) });
}

function print(week: TeacherWeek): HTMLElement {
  document.body.innerHTML = renderTeacherWeek(week, { dateLabel: "" });
  return document.body.firstElementChild as HTMLElement;
}

const textOf = (element: Element | null | undefined) => element?.textContent.replace(/\s+/g, " ").trim();

test("names the class of every lesson, and the slots where two classes meet", () => {
  const page = print(
    weekOf(
      ["دهم ۱", "دهم <۲>"],
      [
        [0, 1, 1],
        [1, 1, 1, "odd"],
        [1, 2, 1],
      ],
    ),
  );
  expect(textOf(page.querySelector("header"))).toBe("برنامه‌ی هفتگی من ۲ کلاس، ۳ جلسه، ۱ تداخل");
  const cells = [...page.querySelectorAll("td")].map(textOf);
  expect(cells.slice(1, 4)).toEqual([
    "تداخل دهم ۱مطالعات اجتماعی دهم <۲>مطالعات اجتماعی (فرد)",
    "یکشنبه",
    "دهم <۲>مطالعات اجتماعی",
  ]);
  expect(textOf(print(weekOf(["دهم ۱"], [[0, 1, 1]])).querySelector("header"))).not.toContain("تداخل");
});

test.each([
  [1, "17px"],
  [2, "14px"],
  [3, "12px"],
])("with %i lessons in the fullest slot subjects are written in %s", (count, size) => {
  const names = ["دهم ۱", "دهم ۲", "دهم ۳"];
  const page = print(
    weekOf(
      names,
      names.slice(0, count).map((_, index) => [index, 1, 1]),
    ),
  );
  const sizes = [...page.querySelectorAll<HTMLElement>("td b")].map((name) => name.parentElement);
  expect(sizes.map((subject) => subject && getComputedStyle(subject).fontSize)).toEqual(
    Array(count).fill(size),
  );
});

test("nothing is cut off where twelve classes with long names crowd the week", async () => {
  await document.fonts.load("700 16px Vazirmatn");
  const names = Array.from({ length: 12 }, (_, index) => `کلاس دهم ریاضی دبیرستان شهید بهشتی نوبت ${index}`);
  const lessons = Array.from({ length: 30 }, (_, slot): Lesson[] => [
    [slot % 12, 1 + (slot % 5), 1 + (slot % 6), "odd"],
    [(slot + 1) % 12, 1 + (slot % 5), 1 + (slot % 6), slot % 5 === 0 ? "odd" : "even"],
  ]).flat();
  const page = print(weekOf(names, lessons));
  const footer = page.querySelector("footer")?.getBoundingClientRect();
  expect(page.querySelector("table")?.getBoundingClientRect().bottom).toBeLessThanOrEqual(footer?.top ?? 0);
  expect(footer?.bottom).toBeLessThanOrEqual(page.getBoundingClientRect().bottom);
});

test("a class keeps the colour of its tone", () => {
  const colors = ["ocean", "ember", "mint", "unknown"].map((tone) =>
    classColorFor(TEACHER_WEEK_PALETTE, tone),
  );
  expect(colors).toEqual(["#0284C7", "#EA580C", "#059669", "#0284C7"]);
});

test("makes one named file, and none of a week without lessons", async () => {
  const today = () => new Date(2025, 8, 23);
  expect(await generateTeacherWeekPdf(weekOf(["دهم ۱"], [[0, 1, 1]]), { today })).toMatchObject({
    fileName: "dorvik-my-week-1404-07-01.pdf",
    templateName: "برنامه‌ی هفتگی من",
  });
  await expect(generateTeacherWeekPdf(weekOf(["دهم ۱"], []))).rejects.toThrow("اول برای کلاس‌ها جلسه بگذار.");
});
