import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { db } from "@/store/core/db";
import type { Classroom, Student } from "@/store/core/records";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { seedClassroom, seedStudents, seedSubjects } from "@/testing/seed";
import { until } from "@/testing/until";
import { StudentMonthPage } from "./student-month-page";

freshDatabase();

/** 18 Aban 1405. */
const TODAY = "2026-11-09";
const ANALYSIS = `نقاط قوت:
- در ریاضی خوب است
نیاز به کار:
- املا
روند:
بهتر از ماه قبل. کامران هم بهتر شد.
پیشنهاد:
- تمرین بیشتر`;

let server: ReturnType<typeof installServer>;
let classroom: Classroom;
let student: Student;

beforeEach(async () => {
  localStorage.clear();
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  fixClock(`${TODAY}T08:05:00+03:30`);
  server = installServer();
  classroom = await seedClassroom({ grade: 5 });
  await seedSubjects(5);
  const [first] = await seedStudents(classroom, 1, { firstName: "پریسا", lastName: "نادری" });
  if (!first) throw new Error("No student");
  student = first;
  await repositories.appSettings.patch({ aiSensitiveDataConsent: true });
  await askQuestion(TODAY);
});

const button = (name: string) => page.getByRole("button", { name, exact: true });
const text = (words: string | RegExp) => page.getByText(words);
const says = (reply: string) => server.answer("POST /ai/generate", () => ({ text: reply }));
const stored = async (month = "1405-08") =>
  (await repositories.aiResult.getLatestByStudentAndMonth(student.id, month))?.content;
const store = (content: string, monthKey = "1405-08") =>
  repositories.aiResult.create({
    classroomId: classroom.id,
    studentId: student.id,
    type: "monthly_summary",
    content,
    monthKey,
  });
const askQuestion = (date: string) =>
  repositories.classroomQuestion.create({
    classroomId: classroom.id,
    studentId: student.id,
    subjectId: "subj_g5_2",
    date,
    performanceLevel: "good",
  });

function open(id = student.id) {
  history.replaceState(null, "", `?id=${id}`);
  return render(<StudentMonthPage />);
}

test("the month's records stand under their own month only", async () => {
  open();
  await expect
    .element(page.getByRole("heading", { level: 1 }))
    .toHaveTextContent("گزارش ماهانه — پریسا نادری");
  await expect.element(text("خوب: ۱")).toBeVisible();
  await button("ماه قبل").click();
  await expect.element(text("مهر ۱۴۰۵")).toBeVisible();
  await expect.element(text("رفتاری در این ماه ثبت نشده")).toBeVisible();
  expect(text("مشارکت شفاهی").query()).toBeNull();
});

test("two exams on the same chapter are told apart by their subjects", async () => {
  for (const subjectId of ["subj_g5_2", "subj_g5_3"]) {
    const exam = await repositories.exam.create({
      classroomId: classroom.id,
      subjectId,
      date: TODAY,
      title: "فصل ۲",
    });
    await repositories.examResult.create({ examId: exam.id, studentId: student.id, level: "good" });
  }
  open();
  await expect.element(text("فصل ۲ — ریاضی")).toBeVisible();
  await expect.element(text("فصل ۲ — علوم")).toBeVisible();
});

test("an analysis is written, stored without strangers, edited and found again", async () => {
  says(ANALYSIS);
  const { rerender } = open();
  await button("تحلیل این ماه با AI").click();
  await expect.element(text("ذخیره شد · ۰۸:۰۵")).toBeVisible();
  expect(await stored()).toBe(ANALYSIS.replace(" کامران هم بهتر شد.", ""));

  await button("ویرایش").click();
  await userEvent.fill(page.getByRole("textbox", { name: "متن تحلیل" }), "متن خودم");
  rerender(null);
  rerender(<StudentMonthPage />);
  await expect.element(text("متن خودم")).toBeVisible();
  expect(await stored()).toBe("متن خودم");
});

test("what another tab or device stores shows at once, and an older text of this tab doesn't take its place", async () => {
  await store("یک");
  open();
  await expect.element(text("یک")).toBeVisible();
  fixClock(`${TODAY}T08:06:00+03:30`);
  await store("یک و دو");
  await expect.element(text("یک و دو")).toBeVisible();
  await button("ویرایش").click();
  const field = page.getByRole("textbox", { name: "متن تحلیل" });
  await userEvent.fill(field, "دو");
  fixClock(`${TODAY}T08:07:00+03:30`);
  await store("سه");
  await expect.element(field).toHaveValue("سه");
  expect(await stored()).toBe("سه");
  await userEvent.fill(field, "چهار");
  await until(async () => expect(await stored()).toBe("چهار"));
});

test("what she writes stays on the screen, also over a text of a device whose clock is ahead", async () => {
  await store("متن رایانه");
  await db.aiResults.toCollection().modify({ updatedAt: `${TODAY}T05:30:00.000Z` });
  open();
  await button("ویرایش").click();
  const field = page.getByRole("textbox", { name: "متن تحلیل" });
  await userEvent.fill(field, "متن گوشی");
  await until(async () => expect(await stored()).toBe("متن گوشی"));
  await expect.element(text(/^ذخیره شد/)).toBeVisible();
  await expect.element(field).toHaveValue("متن گوشی");
});

test("a failed request leaves the stored text and shows its error only under its month", async () => {
  await store("متن قدیمی");
  await store("متن مهر", "1405-07");
  let answerLate = (_: object) => {};
  server.answer("POST /ai/generate", () => new Promise<object>((resolve) => (answerLate = resolve)));
  open();
  await button("تحلیل دوباره").click();
  await button("جایگزین کن").click();
  await until(() => expect(server.bodiesOf("POST /ai/generate")).toHaveLength(1));
  await button("ماه قبل").click();
  await button("ویرایش").click();
  answerLate({ text: "نقاط قوت:" });
  await until(() => expect(localStorage.getItem("ai_daily_calls_count")).toBe("1"));
  await expect.element(page.getByRole("textbox", { name: "متن تحلیل" })).toHaveValue("متن مهر");
  expect(page.getByRole("alert").query()).toBeNull();
  await button("ماه بعد").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("پاسخ AI کامل نبود — دوباره تلاش کن");
  await expect.element(text("متن قدیمی")).toBeVisible();
  expect(await stored()).toBe("متن قدیمی");
});

test("an edit that can't be stored waits under its month until it can", async () => {
  await store("متن قدیمی");
  open();
  await button("ویرایش").click();
  setReadOnlyMode(db.name, true);
  await userEvent.fill(page.getByRole("textbox", { name: "متن تحلیل" }), "متن تازه");
  await button("ماه قبل").click();
  await expect.element(button("تحلیل این ماه با AI")).toBeVisible();
  await button("ماه بعد").click();
  await expect.element(text("متن تازه")).toBeVisible();
  await expect.element(text("ذخیره نشد")).toBeVisible();
  setReadOnlyMode(db.name, false);
  await button("دوباره").click();
  await expect.element(text(/^ذخیره شد/)).toBeVisible();
  expect(await stored()).toBe("متن تازه");
});

test("what can't be read is never taken for nothing", async () => {
  await store("متن قدیمی");
  const read = vi.spyOn(repositories.aiResult, "getLatestByStudentAndMonth").mockRejectedValue(new Error());
  open();
  await expect.element(text("خطا در بارگذاری اطلاعات")).toBeVisible();
  expect(button("تحلیل این ماه با AI").query()).toBeNull();
  read.mockRestore();
  await button("دوباره").click();
  await expect.element(text("متن قدیمی")).toBeVisible();
});

test("without consent nothing leaves the phone until she gives it", async () => {
  await repositories.appSettings.patch({ aiSensitiveDataConsent: false });
  says(ANALYSIS);
  open();
  await button("تحلیل این ماه با AI").click();
  await page.getByRole("dialog").getByRole("checkbox").click();
  expect(server.bodiesOf("POST /ai/generate")).toEqual([]);
  await button("اجازه می‌دهم و ادامه").click();
  await expect.element(text("در ریاضی خوب است")).toBeVisible();
});

test("an unknown student has no report", async () => {
  open("nobody");
  await expect.element(page.getByRole("alert")).toHaveTextContent("دانش‌آموز یافت نشد");
  expect(text("تحلیل این ماه").query()).toBeNull();
});
