import { expect, test } from "vitest";
import type { ParentMessageType, PerformanceLevel } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { type BriefingContext, buildDailyBriefingPrompt, fillTeacherName, fitBriefing } from "./briefing";
import { promptRoom } from "./fit-to-budget";
import { fitHomework } from "./homework";
import { buildMonthlySummaryPrompt, type MonthlySummaryInput, monthLabel } from "./monthly-summary";
import { fitParentMessage, type ParentMessageInput } from "./parent-message";
import { fitRemedialMerge, type RemedialMergeInput } from "./remedial-merge";
import { fitSubjectPerformance, type SubjectPerformanceContext } from "./subject-performance";
import { TEACHER_GENDER_LINE_MAX, withTeacherGender } from "./teacher-address";

freshDatabase();

/** Longer than any limit for one item, and no two alike. */
const long = (index: number) => `${index} ${"کلمه‌ی بلند ".repeat(40)}`;
const longs = (count: number) => Array.from({ length: count }, (_, index) => long(index));
const linesOf = (prompt: string) => prompt.split("\n");

const briefing: BriefingContext = {
  todayDate: "دوشنبه ۱۸ آبان",
  lessonsToday: 5,
  lessonTopics: [],
  behindSubjects: [],
  pendingHomework: 0,
  strugglingStudents: [],
};
const message: ParentMessageInput = {
  messageType: "behavior",
  audience: "parent",
  studentFirstName: "سارا",
};
const performance: SubjectPerformanceContext = {
  subjectName: "ریاضی",
  overallLevel: "good",
  questionDistribution: { veryGood: 2, good: 0, acceptable: 1, needsEffort: 0 },
  examResults: [],
  relevantNotes: [],
};
const exams = (levels: PerformanceLevel[]) =>
  levels.map((level, index) => ({ title: `آزمون ${index + 1}`, level }));
const merge: RemedialMergeInput = {
  grade: 5,
  subjectName: "ریاضی",
  pendingCount: 3,
  remainingSessions: 2,
  chapters: [{ chapterNumber: 2, topics: [topic("a"), topic("b"), topic("c")] }],
};
function topic(id: string) {
  return { id, title: `مبحث ${id}`, objectives: ["هدف یک", "هدف دو", "هدف سه"] };
}

test("the fullest records of a secondary class fit, whatever a teacher has written into them", () => {
  const all = { grade: 11, subjectName: long(0) };
  const homework = { ...all, topic: long(1), objectivesSummary: long(2), currentPage: 120 };
  const fullMessage: ParentMessageInput = {
    ...message,
    ...all,
    studentFirstName: long(1),
    homeworkTitle: long(2),
    homeworkTone: "negative",
    attendanceDate: long(3),
    behaviorHighlights: longs(5),
    questionSummary: long(4),
    examSummary: long(5),
  };
  const types: ParentMessageType[] = ["homework", "absence", "behavior", "progress"];
  const results = [
    ...(["general", "challenging", "creative", "group"] as const).map((level) =>
      fitHomework({ ...homework, level }),
    ),
    ...types.map((messageType) => fitParentMessage({ ...fullMessage, messageType, audience: "student" })),
    fitSubjectPerformance({ ...performance, ...all, relevantNotes: longs(4) }),
  ];
  expect(results.map(({ fits, dropped }) => [fits, dropped])).toEqual(results.map(() => [true, []]));
});

test("the day's look says nothing of what there isn't, and gives up topics before students", () => {
  const prompt = buildDailyBriefingPrompt(briefing);
  const data = linesOf(prompt).slice(3, linesOf(prompt).indexOf("قوانین:"));
  expect(data).toEqual(["اطلاعات امروز (دوشنبه ۱۸ آبان):", "- 5 درس برای امروز", ""]);

  const full = { ...briefing, grade: 8, pendingHomework: 2, strugglingStudents: longs(9) };
  const { prompt: fitted, ctx, dropped, fits } = fitBriefing({ ...full, lessonTopics: longs(12) });
  expect(fits && fitted.length <= promptRoom("briefing")).toBe(true);
  expect(ctx.strugglingStudents).toHaveLength(5);
  expect(dropped.length).toBeGreaterThan(0);
  expect(new Set(dropped)).toEqual(new Set(["مبحث زنگ آخر"]));
  expect(ctx.lessonTopics.length + dropped.length).toBe(8);
});

test.each([
  ["{{name}} عزیز، سلام", " سارا راد ", "سارا راد عزیز، سلام"],
  ["{{name}} عزیز، سلام", "", "عزیز، سلام"],
  ["سلام {{ Name }} ! خوبی", "$& $1", "سلام $& $1! خوبی"],
])("the teacher's name in %j", (text, name, filled) => {
  expect(fillTeacherName(text, name)).toBe(filled);
});

test("a message about behaviour lists both counts, and the notes only where there are some", () => {
  const details = (input: ParentMessageInput) => {
    const lines = linesOf(fitParentMessage(input).prompt);
    return lines.slice(lines.indexOf("اطلاعات:") + 1, lines.indexOf("قوانین:") - 1);
  };
  const counts = ["- رفتار مثبت ثبت‌شده: 2 مورد", "- رفتار منفی ثبت‌شده: 0 مورد"];
  expect(details({ ...message, positiveCount: 2 })).toEqual(["- نوع پیام: رفتار", ...counts]);
  expect(
    details({ ...message, positiveCount: 2, behaviorHighlights: ["کمک", "نظم", "کمک.", "ادب", "تلاش"] }),
  ).toEqual(["- نوع پیام: رفتار", ...counts, "- یادداشت‌های معلم: کمک / نظم / ادب"]);
  expect(details({ ...message, messageType: "absence", attendanceIssue: "late" })).toEqual([
    "- نوع پیام: غیبت/تأخیر",
    "- موضوع: تأخیر در ورود به کلاس",
  ]);
});

test("from the fourth exam on the report gets an overview and the last three", () => {
  const examLine = (levels: PerformanceLevel[]) =>
    linesOf(fitSubjectPerformance({ ...performance, examResults: exams(levels) }).prompt).find((line) =>
      line.startsWith("آزمون:"),
    );
  expect(examLine([])).toBeUndefined();
  expect(examLine(["good", "veryGood", "good"])).toBe(
    "آزمون: آزمون 1: خوب — آزمون 2: خیلی خوب — آزمون 3: خوب",
  );
  expect(examLine(["good", "veryGood", "good", "good"])).toBe(
    "آزمون: 4 آزمون — ۱ خیلی خوب، ۳ خوب؛ تازه‌ترین‌ها: آزمون 2: خیلی خوب — آزمون 3: خوب — آزمون 4: خوب",
  );
});

test("lessons to merge lose their last objectives first, then topics, and a pair stays", () => {
  const chapters = [1, 2, 3].map((chapterNumber) => ({
    chapterNumber,
    topics: Array.from({ length: 12 }, (_, index) => ({
      id: `${chapterNumber}-${index}`,
      title: long(index),
      objectives: longs(3),
    })),
  }));
  const { ctx, prompt, fits, dropped } = fitRemedialMerge({ ...merge, pendingCount: 36, chapters });
  expect(fits).toBe(true);
  expect(dropped.filter((label) => label === "اهداف مبحث (از آخر)")).toHaveLength(36);
  const topics = ctx.chapters.flatMap((chapter) => chapter.topics);
  expect(topics.length).toBeGreaterThan(10);
  expect(prompt).toContain(`(فقط ${topics.length} مبحث`);
  expect(ctx.chapters.every((chapter) => chapter.topics.length > 1)).toBe(true);

  const whole = fitRemedialMerge(merge);
  expect(whole.prompt).toContain("فصل 2:\n  - [a] مبحث a (اهداف: هدف یک، هدف دو)\n  - [b]");
  expect(whole.prompt).not.toContain("(فقط 3");
  const pair = [topic("a"), { ...topic("b"), id: "b".repeat(9000) }];
  const unfit = fitRemedialMerge({ ...merge, chapters: [{ chapterNumber: 2, topics: pair }] });
  expect(unfit).toMatchObject({ fits: false, ctx: { chapters: [{ topics: [{ id: "a" }, {}] }] } });
});

const month: MonthlySummaryInput = {
  studentName: "سارا راد",
  month: "1405-07",
  positiveCount: 0,
  negativeCount: 0,
  behaviorHighlights: [],
  absences: 2,
  lateCount: 0,
  questionSummaries: [],
  examSummaries: [],
};

test("a student's month is told line by line, and a poor one with a warning", () => {
  const dataIn = (input: Partial<MonthlySummaryInput>) => {
    const lines = linesOf(buildMonthlySummaryPrompt({ ...month, ...input }));
    return lines.slice(lines.indexOf("داده‌ی این ماه:") + 1, lines.indexOf("قوانین:") - 1);
  };
  expect(dataIn({ dataPoints: 3 })).toEqual([
    "رفتار: این ماه رفتاری ثبت نشده",
    "حضور و غیاب: ۲ غیبت، ۰ تأخیر",
    "پرسش‌های کلاسی: این ماه ثبت نشده",
    "آزمون‌های مداد کاغذی: این ماه ثبت نشده",
  ]);
  expect(dataIn({ dataPoints: 2 }).at(-1)).toMatch(/^⚠️ داده‌ی این ماه کم است \(۲ ثبت درسی یا رفتاری\)\./);
  expect(
    dataIn({
      grade: 7,
      positiveCount: 12,
      behaviorHighlights: ["کمک", "نظم"],
      unexplainedBehavior: 1,
      attendanceLine: "بی غیبت",
      questionSummaries: ["ریاضی: ۱۸"],
      examOverview: "۴ آزمون",
      examSummaries: ["فصل ۱: ۱۷", "فصل ۲: ۱۸"],
      examTrend: "بهتر",
    }),
  ).toEqual([
    "رفتار: ۱۲ مورد مثبت، ۰ مورد منفی",
    "دلیل‌های ثبت‌شده‌ی رفتار: کمک | نظم",
    "۱ مورد رفتار بی دلیل نوشته‌شده ثبت شده",
    "حضور و غیاب: بی غیبت",
    "پرسش‌های کلاسی (به تفکیک درس؛ نمره‌ها از ۲۰):",
    "  • ریاضی: ۱۸",
    "آزمون‌های مداد کاغذی: ۴ آزمون؛ تازه‌ترین‌ها: فصل ۱: ۱۷ — فصل ۲: ۱۸",
    "روند آزمون‌ها: بهتر",
  ]);
});

test.each([
  ["1405-07", "مهر ۱۴۰۵"],
  [" 1405-1 ", "فروردین ۱۴۰۵"],
  ["1405-13", "1405-13"],
  ["05-07", "05-07"],
])("the month %j", (key, label) => {
  expect(monthLabel(key)).toBe(label);
});

test("a teacher is addressed as a man only once he has said so", async () => {
  const firstLine = async () => linesOf(await withTeacherGender("متن"))[0];
  expect(TEACHER_GENDER_LINE_MAX).toBe(129);
  expect(await firstLine()).toContain("جنسیت نامعلوم");
  const { id } = await repositories.teacher.create({ fullName: "راد", sex: "male" });
  expect(await firstLine()).toContain("جنسیت نامعلوم");
  await repositories.teacher.update({ id, sexConfirmed: true });
  expect(await withTeacherGender("متن")).toMatch(/^معلم: آقا\..*\n\nمتن$/);
});
