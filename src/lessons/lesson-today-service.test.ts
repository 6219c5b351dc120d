import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedLessons } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { lessonTodayService } from "./lesson-today-service";
import { teachingService } from "./teaching-service";

freshDatabase();

const GRADE = 5;
const [PERSIAN, MATH, SCIENCE] = ["subj_g5_1", "subj_g5_2", "subj_g5_3"] as const;
const MONDAY = "2026-11-09";

const at = (day: string) => fixClock(`${day}T08:00:00+03:30`);
const today = () => lessonTodayService.getTeachingTodayData();

async function classWithTimetable() {
  const classroom = await seedClassroom({ grade: GRADE });
  await seedLessons(
    classroom,
    [PERSIAN, MATH, SCIENCE].map((subjectId, day) => ({ dayOfWeek: day + 1, lessonOrder: 1, subjectId })),
  );
  return classroom;
}

test("a day off shows the next school day, with its own week's lessons", async () => {
  at("2026-11-12");
  await classWithTimetable();
  expect(await today()).toMatchObject({
    date: "2026-11-12",
    isWeekend: true,
    isPreview: true,
    previewDate: "2026-11-14",
    previewDisplayDate: "شنبه ۲۳ آبان ۱۴۰۵",
    lessons: [{ subjectId: PERSIAN }],
  });
});

test("closing the day closes it for one class after the other, and on the next day for none", async () => {
  at("2026-11-08");
  const first = await classWithTimetable();
  await lessonTodayService.markDayEnded("2026-11-08", first.id);
  expect(await today()).toMatchObject({
    isPreview: true,
    isWeekend: false,
    lessons: [{ subjectId: SCIENCE }],
  });

  const second = await classWithTimetable();
  expect(await today()).toMatchObject({ isPreview: false, lessons: [{ subjectId: MATH }] });
  await lessonTodayService.markDayEnded("2026-11-08", second.id);
  expect(await today()).toMatchObject({ isPreview: true });
  expect(await repositories.appSettings.getSettings()).toMatchObject({
    dayEndedClassroomIds: [first.id, second.id],
  });

  at(MONDAY);
  expect(await today()).toMatchObject({ isPreview: false });
  await lessonTodayService.markDayEnded(MONDAY, second.id);
  expect(await repositories.appSettings.getSettings()).toMatchObject({ dayEndedClassroomIds: [second.id] });
});

test("a mark without classes counts for all, also after one of them is closed again", async () => {
  at(MONDAY);
  await classWithTimetable();
  await lessonTodayService.markDayEnded(MONDAY);
  expect(await today()).toMatchObject({ isPreview: true });
  await lessonTodayService.markDayEnded(MONDAY, "another");
  expect(await today()).toMatchObject({ isPreview: true });
});

test("without a class there is nothing to show", async () => {
  await expect(today()).rejects.toThrow("کلاس فعال یافت نشد");
  expect(await lessonTodayService.getNextSchoolDayPreview()).toBeNull();
});

test.each([
  ["فردا", "2026-11-08"],
  ["شنبه", "2026-11-11"],
])("the next school day is called %s", async (dayLabel, day) => {
  at(day);
  await classWithTimetable();
  expect(await lessonTodayService.getNextSchoolDayPreview()).toMatchObject({ dayLabel });
});

test("what to bring is listed once, as it was first written", async () => {
  at("2026-11-08");
  const classroom = await seedClassroom({ grade: GRADE });
  await seedLessons(classroom, [
    { dayOfWeek: 3, lessonOrder: 1, subjectId: MATH },
    { dayOfWeek: 3, lessonOrder: 2, subjectId: SCIENCE },
  ]);
  await seedTopics(GRADE, MATH, [
    { topic: "کسر", teacherMaterials: [" چسب‌ها ", " "], studentMaterials: ["قیچی"] },
  ]);
  await seedTopics(GRADE, SCIENCE, [{ topic: "آب", teacherMaterials: ["چسب ها", "لیوان"] }]);
  expect(await lessonTodayService.getNextSchoolDayPreview()).toMatchObject({
    teacherMaterials: ["چسب‌ها", "لیوان"],
    studentMaterials: ["قیچی"],
  });
});

test("a second try to close the day records only what is missing", async () => {
  at(MONDAY);
  const { id } = await seedClassroom({ grade: GRADE });
  const rows = [PERSIAN, MATH].map((subjectId) => ({ subjectId, lessonContentIds: [] }));
  await teachingService.recordLesson({ classroomId: id, subjectId: PERSIAN, lessonContentIds: [] });
  setReadOnlyMode(db.name, true);
  await expect(lessonTodayService.recordEndOfDayBatch(id, rows)).rejects.toThrow("فقط‌خواندنی");
  setReadOnlyMode(db.name, false);
  await lessonTodayService.recordEndOfDayBatch(id, rows);
  const records = await repositories.lessonRecord.getByClassroomAndDate(id, MONDAY);
  expect(records.map((record) => record.subjectId).sort()).toEqual([PERSIAN, MATH]);
});
