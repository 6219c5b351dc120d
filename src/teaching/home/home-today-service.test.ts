import { beforeEach, expect, test } from "vitest";
import { teachingService } from "@/lessons/teaching-service";
import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { Classroom } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { seedAttendance, seedClassroom, seedLessons, seedStudents, seedSubjects } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { chapterEndAlertId, dismissChapterAlert } from "./chapter-alerts";
import { chapterLabelOf } from "./finished-chapters";
import { homeTodayService } from "./home-today-service";

freshDatabase();

const SATURDAY = "2026-11-07";
const [PERSIAN, MATH, SPORT] = ["subj_g5_1", "subj_g5_2", "subj_g5_8"] as const;

const at = (day: string) => fixClock(`${day}T08:00:00+03:30`);
const readToday = () => homeTodayService.getTodayData();
const messages = async () => (await readToday()).alerts.map((alert) => alert.message);

beforeEach(() => at(SATURDAY));

/** On Saturdays Persian twice, then mathematics in odd and sport in even weeks. */
async function seedClass(fields: Partial<Classroom> = {}): Promise<Classroom> {
  const classroom = await seedClassroom({ grade: 5, rotationAnchor: SATURDAY, ...fields });
  await seedSubjects(5);
  const lesson = (lessonOrder: number, subjectId: string) => ({ dayOfWeek: 1, lessonOrder, subjectId });
  await seedLessons(classroom, [
    lesson(2, PERSIAN),
    lesson(1, PERSIAN),
    { ...lesson(3, MATH), weekParity: "odd" },
    { ...lesson(4, SPORT), weekParity: "even" },
  ]);
  return classroom;
}

test.each([
  ["an odd week", SATURDAY, {}, ["فارسی", "فارسی", "ریاضی"]],
  ["an even week", "2026-11-14", {}, ["فارسی", "فارسی", "ورزش"]],
  [
    "a class that doesn't rotate",
    SATURDAY,
    { rotationAnchor: undefined },
    ["فارسی", "فارسی", "ریاضی", "ورزش"],
  ],
  ["another weekday", "2026-11-08", {}, []],
  ["a Thursday", "2026-11-12", {}, []],
  ["an official holiday on a Saturday", "2027-03-27", {}, []],
])("%s has its own lessons", async (_, day, fields, names) => {
  at(day);
  await seedClass(fields);
  const { lessons, hasWeeklySchedule, isWeekend } = await readToday();
  expect(lessons.map((lesson) => lesson.subjectName)).toEqual(names);
  expect([hasWeeklySchedule, isWeekend]).toEqual([true, !names.length && day !== "2026-11-08"]);
});

test("what was recorded for a subject counts for all its periods, and only today's marks count", async () => {
  const classroom = await seedClass();
  const students = await seedStudents(classroom, 3);
  await seedAttendance(students, [SATURDAY], [students[1]?.id ?? ""]);
  await seedAttendance(
    students,
    ["2026-11-04"],
    students.map(({ id }) => id),
  );
  await teachingService.recordLesson({ classroomId: classroom.id, subjectId: PERSIAN, lessonContentIds: [] });
  expect(await readToday()).toMatchObject({
    displayDate: "شنبه ۱۶ آبان ۱۴۰۵",
    teacherName: "معلم",
    totalLessons: 3,
    completedLessons: 2,
    absentCount: 1,
    hasAttendanceSession: true,
    dayEnded: false,
  });
});

test("subjects behind the plan are named together, each once, unless she wants no such alerts", async () => {
  const { id: classroomId } = await seedClass();
  const progress = { classroomId, completedTopics: 1, targetTopics: 2, lastTeachingDate: SATURDAY };
  for (const subjectId of [MATH, PERSIAN]) {
    await repositories.teachingProgress.create({ ...progress, subjectId, status: "behind" });
  }
  expect(await messages()).toEqual(["هشدار بودجه‌بندی: فارسی، ریاضی"]);
  const settings = await repositories.appSettings.ensureSettings();
  await repositories.appSettings.update({ id: settings.id, progressAlertsEnabled: false });
  expect(await messages()).toEqual([]);
});

const endings = async ({ id }: Pick<Classroom, "id">) =>
  (await homeTodayService.getTopicAndChapterAlerts(id)).map((alert) => alert.message);

const CHAPTER = [
  { topic: "شکل", chapterNumber: 3 },
  { topic: "سطح", chapterNumber: 3, isChapterEnd: true },
  { topic: "حجم", chapterNumber: 4 },
];
const CHAPTER_ENDED = "فصل ۳ ریاضی تمام شد — وقت آزمون مداد کاغذی است";

async function teach(subjectId: string, ...lessonContentIds: string[]): Promise<Classroom> {
  const classroom = await seedClass();
  await seedTopics(5, subjectId, CHAPTER);
  await teachingService.recordLesson({ classroomId: classroom.id, subjectId, lessonContentIds });
  return classroom;
}

test("a chapter that has ended asks for an exam until there is one", async () => {
  const classroom = await teach(MATH, "شکل", "سطح");
  expect(await endings(classroom)).toEqual([CHAPTER_ENDED]);
  const exam = { classroomId: classroom.id, date: SATURDAY, chapterNumbers: [3] };
  await repositories.exam.create({ ...exam, subjectId: PERSIAN });
  expect(await endings(classroom)).toEqual([CHAPTER_ENDED]);
  await repositories.exam.create({ ...exam, subjectId: MATH });
  expect(await endings(classroom)).toEqual([]);
});

test("no exam is asked for in subjects that have none", async () => {
  expect(await endings(await teach(SPORT, "سطح"))).toEqual([]);
});

test("nor where she wants no such alerts, or has dismissed this one", async () => {
  await repositories.teacher.create({ fullName: "مریم نادری" });
  const classroom = await teach(MATH, "سطح");
  const { id } = await repositories.appSettings.ensureSettings();
  await repositories.appSettings.update({ id, examAlertsEnabled: false });
  expect(await endings(classroom)).toEqual([]);
  await repositories.appSettings.update({ id, examAlertsEnabled: true });
  expect(await endings(classroom)).toEqual([CHAPTER_ENDED]);
  await dismissChapterAlert(chapterEndAlertId(classroom.id, MATH, 3));
  expect(await endings(classroom)).toEqual([]);
  await expect(dismissChapterAlert(`behind-${SATURDAY}`)).rejects.toThrow("فقط هشدار پایان فصل رد شدنی است");
});

test("a chapter whose remaining topics were dropped counts as ended for a week", async () => {
  const classroom = await teach(MATH, "شکل");
  expect(await endings(classroom)).toEqual([]);
  await teachingService.skipTopic(classroom.id, MATH, "سطح", undefined, "dropped");
  expect(await endings(classroom)).toEqual([CHAPTER_ENDED]);
  at("2026-11-14");
  expect(await endings(classroom)).toEqual([CHAPTER_ENDED]);
  at("2026-11-15");
  expect(await endings(classroom)).toEqual([]);
});

test("a finished topic is mentioned when there is a worksheet for it", async () => {
  const classroom = await teach(MATH, "شکل");
  await db.worksheets.add({
    ...createBaseEntity(),
    grade: 5,
    subjectId: MATH,
    chapterNumber: 3,
    lessonContentId: "شکل",
    title: "کاربرگ شکل",
    fileUrl: "",
  });
  expect(await endings(classroom)).toEqual(["مبحث «شکل» تمام شد — کاربرگ آماده ارسال است"]);
});

test.each([
  [0, "ستایش: به نام خداوند — جان", "ستایش"],
  [0, "نیایش — پایان: سال", "نیایش"],
  [0, " آغاز سال ", "آغاز سال"],
  [3, "ستایش: به نام خداوند", undefined],
])("chapter %i with the topic %s is called %s", (chapter, topic, label) => {
  expect(chapterLabelOf(chapter, topic)).toBe(label);
});

test("the briefing hears of each lesson's next topic and of five who struggled lately", async () => {
  const classroom = await teach(MATH, "شکل");
  const students = await seedStudents(classroom, 8);
  const struggle = (place: number, subjectId: string, date = SATURDAY) =>
    repositories.classroomQuestion.create({
      classroomId: classroom.id,
      studentId: students[place]?.id ?? "",
      subjectId,
      date,
      performanceLevel: "needsEffort",
    });
  await struggle(0, MATH, "2026-10-23");
  await struggle(1, SPORT);
  await struggle(2, MATH, "2026-10-24");
  await struggle(2, PERSIAN);
  const { lessons } = await readToday();
  const extras = () => homeTodayService.getDailyBriefingExtras(classroom.id, lessons);
  expect(await extras()).toEqual({
    lessonTopics: ["ریاضی: سطح"],
    strugglingStudents: [`${students[2]?.firstName} ${students[2]?.lastName}`],
  });
  for (const place of [3, 4, 5, 6, 7]) await struggle(place, MATH);
  expect((await extras()).strugglingStudents).toHaveLength(5);
});
