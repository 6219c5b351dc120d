import { beforeEach, expect, test, vi } from "vitest";
import type { MonthlySummaryInput } from "@/ai/prompts/monthly-summary";
import { AI_INPUT_BUDGET } from "@/ai/request/ai-kinds";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { seedClassroom } from "@/testing/seed";
import { monthlySummaryGenerator } from "./monthly-summary-generator";

freshDatabase();

const INPUT: MonthlySummaryInput = {
  studentName: "پریسا نادری",
  month: "1405-08",
  positiveCount: 0,
  negativeCount: 0,
  behaviorHighlights: [],
  absences: 0,
  lateCount: 0,
  attendanceLine: "۲۰ روز ثبت‌شده: ۲۰ حاضر، ۰ غیبت، ۰ تأخیر",
  questionSummaries: [],
  examSummaries: [],
};
const SECTIONS = [
  "نقاط قوت:\n- پریسا می‌کوشد",
  "نیاز به کار:\n- املا",
  "روند:\nثابت است",
  "پیشنهاد:\n- تمرین",
];

let server: ReturnType<typeof installServer>;

beforeEach(async () => {
  localStorage.clear();
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  fixClock("2026-11-09T08:00:00+03:30");
  server = installServer();
  await seedClassroom();
  await repositories.appSettings.patch({ aiSensitiveDataConsent: true });
});

const generate = (input: Partial<MonthlySummaryInput>) =>
  monthlySummaryGenerator.generateSummary(
    { ...INPUT, ...input },
    { classroomId: "class", grade: 5, names: ["پریسا", "نادری"] },
  );

test("a month in which she was only present has nothing to analyse", async () => {
  expect(await generate({})).toEqual({ ok: false, error: "no_data" });
  expect(server.bodiesOf("POST /ai/generate")).toEqual([]);
});

test.each([
  ["whole", SECTIONS, false, true],
  ["without the note for the parents", SECTIONS, true, false],
  ["with that note", [...SECTIONS, "برای اولیا:\nاولیای محترم پریسا"], true, true],
  ["without a section", SECTIONS.slice(1), false, false],
  [
    "of which the shield leaves one section",
    SECTIONS.map((each, place) => (place ? `${each} با کامران` : each)),
    false,
    false,
  ],
])("a reply %s", async (_, sections, parentNote, isTaken) => {
  const text = sections.join("\n");
  server.answer("POST /ai/generate", () => ({ text }));
  const result = await generate({ absences: 1, parentNote });
  expect(result).toEqual(isTaken ? { ok: true, data: text } : { ok: false, error: "parse_error" });
});

test("a month too full for the model gives up exams and behaviour, never its questions", async () => {
  server.answer("POST /ai/generate", () => ({ text: SECTIONS.join("\n") }));
  await generate({
    questionSummaries: ["ریاضی: ۲ بار خوب"],
    examSummaries: ["املای درس سوم: خوب"],
    behaviorTrend: "هفته‌ی اول ".repeat(500),
    attendanceTrend: "ماه قبل ۱ غیبت",
  });
  const [{ prompt }] = server.bodiesOf("POST /ai/generate");
  expect(prompt.length).toBeLessThanOrEqual(AI_INPUT_BUDGET.monthlySummary);
  expect(prompt).toContain("ریاضی: ۲ بار خوب");
  expect(prompt).toContain("ماه قبل ۱ غیبت");
  expect(prompt).not.toContain("املای درس سوم");
});
