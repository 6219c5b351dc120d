import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { db } from "@/store/core/db";
import type { Classroom, PerformanceLevel, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { seedClassroom, seedStudents, seedTimetable } from "@/testing/seed";
import { until } from "@/testing/until";
import { useDescriptionRuns } from "./description-runs";
import { DescriptiveReportPage } from "./descriptive-report-page";

freshDatabase();

const PERSIAN = "subj_g5_1";
const MATHS = "subj_g5_2";
let server: ReturnType<typeof installServer>;
let classroom: Classroom;
let students: Student[];

beforeEach(async () => {
  localStorage.clear();
  useDescriptionRuns.setState({ runs: {}, isWritingAll: false });
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  fixClock("2026-11-09T08:00:00+03:30");
  server = installServer();
  classroom = await seedClassroom({ grade: 5 });
  await seedTimetable(classroom);
  students = await seedStudents(classroom, 3);
  await repositories.appSettings.patch({ aiSensitiveDataConsent: true });
});

const button = (name: string) => page.getByRole("button", { name, exact: true });
const says = (text: string) => server.answer("POST /ai/generate", () => ({ text }));
const prompts = () => server.bodiesOf("POST /ai/generate").map(({ prompt }) => prompt as string);
const cardOf = (student: Student | undefined) =>
  page.getByRole("listitem").filter({ hasText: `${student?.firstName} ${student?.lastName}` });
const storedTexts = async (subjectId = PERSIAN) =>
  (await repositories.aiResult.getByClassroomAndType(classroom.id, "descriptive_report"))
    .filter((row) => row.subjectId === subjectId)
    .map(({ content }) => content);

function ask(student: Student | undefined, performanceLevel: PerformanceLevel, score?: number) {
  return repositories.classroomQuestion.create({
    classroomId: classroom.id,
    studentId: student?.id ?? "",
    subjectId: PERSIAN,
    date: "2026-11-01",
    performanceLevel,
    score,
  });
}

test("a text is written from questions and exams, stored and found again; a failure leaves it", async () => {
  const [first] = students;
  await ask(first, "good");
  await ask(first, "acceptable");
  const exam = { classroomId: classroom.id, subjectId: PERSIAN, date: "2026-11-02" };
  const { id: examId } = await repositories.exam.create({
    ...exam,
    chapterNumbers: [1, 4],
    objectives: { "lesson:1": { text: "روان بخواند", topic: "درس", chapterNumber: 1 } },
  });
  await repositories.examResult.create({
    examId,
    studentId: first?.id ?? "",
    level: "good",
    expectationLevels: { "lesson:0": "good", "lesson:1": "good" },
  });
  says("در فارسی خوب است. کامران بهتر بود.");
  const { rerender } = render(<DescriptiveReportPage />);
  const card = cardOf(first);
  await expect.element(card.getByText("۲ پرسش")).toBeVisible();
  await card.getByRole("button", { name: /^جدول انتظارات — ۲ هدف/ }).click();
  for (const text of ["lesson:0", "روان بخواند"]) await expect.element(card.getByText(text)).toBeVisible();
  await card.getByRole("button", { name: "تولید با AI" }).click();
  await expect.element(card.getByText("در فارسی خوب است.")).toBeVisible();
  expect(prompts()[0]).toContain("آزمون فصل 1و4: خوب");
  await until(async () => expect(await storedTexts()).toEqual(["در فارسی خوب است."]));

  rerender(null);
  rerender(<DescriptiveReportPage />);
  await expect.element(card.getByRole("img", { name: "ذخیره شد" })).toBeVisible();
  says("کامران خوب است.");
  await card.getByRole("button", { name: "تولید مجدد" }).click();
  await expect.element(card.getByRole("alert")).toHaveTextContent("پاسخ هوش مصنوعی ناقص بود");
  await expect.element(card.getByText("در فارسی خوب است.")).toBeVisible();
  expect(await storedTexts()).toEqual(["در فارسی خوب است."]);
});

test("a run for the class passes over whom nobody assessed, and keeps its subject", async () => {
  await ask(students[0], "good");
  await ask(students[1], "needsEffort");
  localStorage.setItem("ai_daily_calls_date", "2026-11-09");
  localStorage.setItem("ai_daily_calls_count", "19");
  let answerLate = (_: object) => {};
  server.answer("POST /ai/generate", () => new Promise<object>((resolve) => (answerLate = resolve)));
  render(<DescriptiveReportPage />);
  await button("تولید توصیف برای همه دانش‌آموزان").click();
  await expect
    .element(page.getByText(/^برای ۲ دانش‌آموز، ۲ درخواست هوش مصنوعی مصرف می‌شود. امروز فقط ۱ درخواست مانده/))
    .toBeVisible();
  await button("شروع کن").click();
  await until(() => expect(prompts()).toHaveLength(1));
  await button("انتخاب درس: فارسی").click();
  await page.getByRole("dialog").getByRole("button", { name: "ریاضی" }).click();
  answerLate({ text: "خوب است." });
  await until(() => expect(useDescriptionRuns.getState().isWritingAll).toBe(false));
  expect(await storedTexts()).toEqual(["خوب است."]);
  expect(await storedTexts(MATHS)).toEqual([]);
  expect(page.getByText("خوب است.").query()).toBeNull();
  expect(prompts()).toHaveLength(1);
});

test("a text that can't be stored stays on its card, also on a new page, until it can be", async () => {
  await ask(students[0], "good");
  says("خوب است.");
  const { rerender } = render(<DescriptiveReportPage />);
  const refuse = vi.spyOn(repositories.aiResult, "create").mockRejectedValue(new Error("full"));
  await cardOf(students[0]).getByRole("button", { name: "تولید با AI" }).click();
  await expect.element(cardOf(students[0]).getByText("ذخیره نشد")).toBeVisible();
  await expect.element(cardOf(students[0]).getByText("خوب است.")).toBeVisible();

  rerender(null);
  // A reload empties the memory.
  useDescriptionRuns.setState({ runs: {} });
  rerender(<DescriptiveReportPage />);
  await expect.element(cardOf(students[0]).getByText("خوب است.")).toBeVisible();
  refuse.mockRestore();
  await button("دوباره").click();
  await until(async () => expect(await storedTexts()).toEqual(["خوب است."]));
  await expect.element(cardOf(students[0]).getByText("ذخیره نشد")).not.toBeInTheDocument();

  rerender(null);
  rerender(<DescriptiveReportPage />);
  await expect.element(cardOf(students[0]).getByRole("img", { name: "ذخیره شد" })).toBeVisible();
});

test("where nobody was assessed there is nothing to write", async () => {
  render(<DescriptiveReportPage />);
  await expect.element(button("تولید توصیف برای همه دانش‌آموزان")).toBeDisabled();
});

test("out of 20 there are means and no texts to write", async () => {
  await repositories.teacher.create({ fullName: "مریم احمدی" });
  await repositories.teacher.patch({ gradingScale: "numeric20" });
  await ask(students[0], "veryGood", 18.5);
  await ask(students[0], "good", 15);
  await ask(students[1], "good");
  render(<DescriptiveReportPage />);
  await expect.element(cardOf(students[0]).getByText("میانگین ۱۶٫۷۵")).toBeVisible();
  await expect.element(cardOf(students[0]).getByText("کمینه ۱۵")).toBeVisible();
  await expect.element(cardOf(students[1]).getByText("خوب", { exact: true })).toBeVisible();
  await expect.element(cardOf(students[2]).getByText("بدون ارزیابی")).toBeVisible();
  expect(page.getByRole("button", { name: /تولید/ }).query()).toBeNull();
});

test("a class whose records can't be read isn't an empty one", async () => {
  const read = vi.spyOn(db.exams, "where").mockImplementation(() => {
    throw new Error("broken");
  });
  render(<DescriptiveReportPage />);
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در بارگذاری اطلاعات");
  read.mockRestore();
});
