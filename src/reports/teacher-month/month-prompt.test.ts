import { beforeEach, expect, test, vi } from "vitest";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import {
  buildTeacherMonthAiInput,
  buildTeacherMonthContext,
  buildTeacherMonthPrompt,
  renderTeacherMonthBlock,
} from "./month-prompt";
import { readMonthSummaryCache } from "./month-summary-cache";
import { teacherMonthAiService } from "./teacher-month-ai-service";
import type { TeacherMonthData } from "./teacher-month-report";
import { emptyReport } from "./testing-report";

freshDatabase();
beforeEach(() => localStorage.clear());

const dataOf = (monthData: Partial<TeacherMonthData>) => emptyReport({ monthData }).monthData;

test("titles are told, but no title that names a child", () => {
  const context = buildTeacherMonthContext(
    dataOf({
      behaviorTitles: ["(منفی) علی بی‌نظم بود", "(مثبت) کمک به دوستان", "(مثبت) کمک به دوستان", "(منفی) "],
      exams: [
        { subject: "ریاضی", title: "آزمون علی", levels: [] },
        { subject: "علوم", title: "فصل ۲", levels: ["good", "good"], scores: [15, null] },
      ],
    }),
  );
  expect(context.behaviorHighlights).toEqual(["(مثبت) کمک به دوستان (۲ بار)"]);
  expect(context.examLines).toEqual([
    "ریاضی — آزمون: بی نتیجه",
    "علوم — فصل ۲: میانگین ۱۵ از ۲۰، کمینه ۱۵؛ بی نمره: ۱ خوب",
  ]);
  expect(context.overview.split("\n")).toHaveLength(7);
  expect(context.weeklyTrend).toEqual([]);
});

test("what matters least goes first when there is no room", () => {
  const context = buildTeacherMonthContext(
    dataOf({
      behaviorTitles: ["(مثبت) کوشش", "(مثبت) کوشش", "(منفی) تأخیر"],
      exams: [1, 2].map((number) => ({ subject: "ریاضی", title: `فصل ${number}`, levels: ["good"] })),
      weeks: [0, 1].map((absent) => ({ positive: 0, negative: 0, absent })),
      questionsBySubject: [{ subject: "فارسی", levels: ["good"] }],
    }),
  );
  const whole = renderTeacherMonthBlock(context);
  expect([whole.fits, whole.dropped]).toEqual([true, []]);
  const smaller = renderTeacherMonthBlock(context, whole.prompt.length - 1);
  expect(smaller.ctx.behaviorHighlights).toEqual(["(مثبت) کوشش (۲ بار)"]);
  const least = renderTeacherMonthBlock(context, 1);
  expect(least.fits).toBe(false);
  expect(least.prompt).toBe(`آمار کلاس در ماه 1405-08:\n${context.overview}`);
  expect(least.dropped).toHaveLength(7);
});

test("the prompt tells the subjects, the counts and how far the month is", () => {
  const subject = { subjectId: "s", name: "ریاضی", colorVar: "", questions: 0, exams: 0 };
  const pacing = { status: "behind", completed: 3, target: 5 } as const;
  const report = emptyReport({
    partial: true,
    grade: 8,
    teaching: { subjects: [{ ...subject, recorded: 4, planned: 6, topics: 3, pacing }] },
    attendance: { lowDays: [{ date: "2026-11-01", rate: 80 }] },
    assessment: { underAssessed: ["ریاضی"] },
  });
  const prompt = buildTeacherMonthPrompt({ ...buildTeacherMonthAiInput(report), grade: 8 }, "[آمار]");
  expect(prompt).toContain("تو دستیار یک دبیر متوسطه‌ی اول ایرانی هستی");
  expect(prompt).toContain("کار ماه آبان ۱۴۰۵ (تا امروز) خودش را");
  expect(prompt).toContain(
    "[آمار]\n\nتدریس به درس:\nریاضی: ۴ زنگ از ۶ برنامه، ۳ مبحث، بودجه‌بندی امروز عقب\n\nشماره‌ای دیگر: جلسه‌ی اولیا: ۰ · ",
  );
  expect(prompt).toContain(
    "روزهای حضور زیر ۸۵٪: ۱ (۱۰ آبان) · درس تدریس‌شده بی پرسش و آزمون: ریاضی\n\nقوانین:",
  );
});

test("an empty month asks nobody, and a reply loses what is too much and who is named", async () => {
  fixClock("2026-11-09T08:00:00+03:30");
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  const server = installServer();
  expect(await teacherMonthAiService.generate(buildTeacherMonthAiInput(emptyReport()))).toEqual({
    ok: false,
    error: "no_data",
  });
  expect(server.bodiesOf("POST /ai/generate")).toEqual([]);

  const input = buildTeacherMonthAiInput(emptyReport({ parentMeetings: 1 }));
  const reply = {
    strengths: ["یک.", "علی عالی بود.", "دو. علی عالی بود.", 4, "سه.", "چهار."],
    suggestions: ["پنج.", "شش.", "هفت."],
    closing: 8,
  };
  server.answer("POST /ai/generate", () => ({ text: JSON.stringify(reply) }));
  expect(await teacherMonthAiService.generate(input)).toEqual({
    ok: true,
    data: { strengths: ["یک.", "دو.", "سه."], suggestions: ["پنج.", "شش."], closing: "" },
  });
  const [{ prompt, maxTokens }] = server.bodiesOf("POST /ai/generate");
  expect(maxTokens).toBe(700);
  expect(prompt.length).toBeLessThanOrEqual(6000);
});

test("a stored text of another shape counts as none", () => {
  const result = { strengths: ["یک"], suggestions: [], closing: 3 };
  for (const stored of [{ result }, { result: {}, through: "2026-11-09" }, "x"]) {
    localStorage.setItem("dorvik-tm1-ai:class:1405-08", JSON.stringify(stored));
    expect(readMonthSummaryCache("class", "1405-08")).toBeNull();
  }
  localStorage.setItem("dorvik-tm1-ai:class:1405-08", JSON.stringify({ result, through: "2026-11-09" }));
  expect(readMonthSummaryCache("class", "1405-08")?.result.closing).toBe("");
});
