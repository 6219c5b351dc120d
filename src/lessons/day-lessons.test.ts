import { expect, test } from "vitest";
import { repositories } from "@/store/repositories/repositories";
import { calendarService } from "@/store/rules/school-calendar";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedLessons, seedSubjects } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { buildLessonsForDay } from "./day-lessons";
import { teachingService } from "./teaching-service";

freshDatabase();

const GRADE = 5;
const [PERSIAN, MATH, SCIENCE] = ["subj_g5_1", "subj_g5_2", "subj_g5_3"] as const;
const YEAR = "۱۴۰۵-۱۴۰۶";
const SATURDAY = 0;

const place = (lessonOrder: number, subjectId: string, weekParity?: "odd" | "even") => ({
  dayOfWeek: 1,
  lessonOrder,
  subjectId,
  weekParity,
});

test.each([
  ["an odd week", "odd", [PERSIAN, MATH]],
  ["an even week", "even", [PERSIAN, SCIENCE]],
  ["a timetable that doesn't alternate", undefined, [PERSIAN, MATH, SCIENCE]],
] as const)("the lessons of %s", async (_, parity, subjectIds) => {
  const { id } = await seedClassroom({ grade: GRADE });
  await seedLessons({ id }, [place(2, MATH, "odd"), place(3, SCIENCE, "even"), place(1, PERSIAN)]);
  const lessons = await buildLessonsForDay(id, GRADE, SATURDAY, YEAR, parity);
  expect(lessons.map((lesson) => lesson.subjectId)).toEqual(subjectIds);
});

test("several periods of a subject are one lesson, at the first of them", async () => {
  const { id } = await seedClassroom({ grade: GRADE });
  await seedSubjects(GRADE);
  await seedLessons({ id }, [place(4, MATH), place(1, PERSIAN), place(2, MATH), place(5, "gone")]);
  const [persian, math, unknown] = await buildLessonsForDay(id, GRADE, SATURDAY, YEAR);
  expect(persian).not.toHaveProperty("periodsToday");
  expect(math).toMatchObject({ subjectName: "ریاضی", lessonOrder: 2, periodsToday: 2 });
  expect(unknown).toMatchObject({ subjectName: "درس نامشخص", subjectColor: "#6366F1", subjectIcon: "book" });
});

test("a lesson knows its next topic, its progress and a catch-up session, each from its own class", async () => {
  fixClock("2026-11-07T08:00:00+03:30");
  const other = await seedClassroom({ grade: GRADE });
  const { id } = await seedClassroom({ grade: GRADE });
  await seedLessons({ id }, [place(1, MATH), place(2, SCIENCE)]);
  const [, second, third] = await seedTopics(GRADE, MATH, ["الف", "ب", "پ"]);
  await teachingService.recordLesson({ classroomId: id, subjectId: MATH, lessonContentIds: ["الف"] });
  await teachingService.recordLesson({ classroomId: other.id, subjectId: MATH, lessonContentIds: ["ب"] });
  const topicOf = (lessonContentId: string) => ({ subjectId: MATH, lessonContentId, lessonContentTitle: "" });
  const session = await repositories.mergedSession.create({
    classroomId: id,
    sourceItems: [topicOf("ب"), topicOf("پ")],
    mergedPlan: { topic: "", specificObjectives: [], teachingSteps: [], summary: "", estimatedTime: 45 },
    rationale: "",
    focusGuidance: "",
  });

  const [math, science] = await buildLessonsForDay(id, GRADE, SATURDAY, YEAR);
  expect(math).toMatchObject({
    hasContentBank: true,
    content: second,
    contentDeferred: false,
    progressStatus: "behind",
    completedTopics: 1,
    targetTopics: 3,
    mergedSession: session,
    secondaryContent: third,
  });
  expect(math?.topicQueue.map(({ status }) => status)).toEqual(["taught", "pending", "pending"]);
  expect(science).toMatchObject({ hasContentBank: false, content: null, topicQueue: [] });
  expect(science).not.toHaveProperty("progressStatus");
  expect(science).not.toHaveProperty("contentless");

  const alone = await teachingService.recordLesson({
    classroomId: id,
    subjectId: MATH,
    lessonContentIds: ["پ"],
  });
  expect((await buildLessonsForDay(id, GRADE, SATURDAY, YEAR))[0]).not.toHaveProperty("mergedSession");
  await teachingService.deleteRecordById(alone.id);
  expect((await buildLessonsForDay(id, GRADE, SATURDAY, YEAR))[0]).toHaveProperty("mergedSession");
  await repositories.mergedSession.deactivate(session.id);
  expect((await buildLessonsForDay(id, GRADE, SATURDAY, YEAR))[0]).not.toHaveProperty("mergedSession");
});

test("a secondary class may teach without topics", async () => {
  const { id } = await seedClassroom({ grade: 8 });
  await seedLessons({ id }, [place(1, "subj_g8_1")]);
  expect(await buildLessonsForDay(id, 8, SATURDAY, YEAR)).toMatchObject([
    { contentless: true, content: null },
  ]);
});

test.each([
  ["21 days before its occasion", -21, 21],
  ["22 days before", -22, undefined],
  ["on its last day", 0, 0],
  ["the day after", 1, undefined],
])("a topic's occasion is announced %s: %i", async (_, shift, daysUntil) => {
  const yalda = calendarService.findDateForOccasion("شب یلدا", YEAR);
  const day = new Date(`${yalda?.fromDate}T08:00:00+03:30`);
  day.setDate(day.getDate() + shift);
  fixClock(day.toISOString());
  const { id } = await seedClassroom({ grade: GRADE });
  await seedLessons({ id }, [place(1, PERSIAN)]);
  await seedTopics(GRADE, PERSIAN, [
    "الف",
    { topic: "ب", isCalendarBound: true, calendarNote: " " },
    { topic: "پ", isCalendarBound: true, calendarNote: "شب یلدا" },
    { topic: "ت", isCalendarBound: true, calendarNote: "شب یلدا" },
  ]);
  const [lesson] = await buildLessonsForDay(id, GRADE, SATURDAY, YEAR);
  const hint = { lessonContentId: "پ", daysUntil, isNextTopic: false, topicsAway: 2 };
  if (daysUntil === undefined) expect(lesson).not.toHaveProperty("calendarHint");
  else expect(lesson?.calendarHint).toMatchObject(hint);
});
