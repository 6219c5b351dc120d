import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { db } from "@/store/core/db";
import type { Student } from "@/store/core/records";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedClassroom, seedStudents, seedSubjects } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { until } from "@/testing/until";
import { ClassroomQuestionPage } from "./classroom-question-page";

freshDatabase();

const TODAY = "2026-11-09";
const PERSIAN = "subj_g5_1";
const MATH = "subj_g5_2";
let students: Student[];

/** In the order of names: Ahmadi, Hosseini, Mohammadi, Zhian. */
beforeEach(async () => {
  fixClock(`${TODAY}T08:00:00+03:30`);
  const classroom = await seedClassroom({ grade: 5 });
  await seedSubjects(5);
  students = await seedStudents(classroom, 4);
});

const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const save = () => page.getByRole("button", { name: /^ذخیره ارزیابی/ });
const names = () =>
  page
    .getByRole("listitem")
    .elements()
    .map((row) => students.find(({ lastName }) => row.textContent?.includes(lastName))?.lastName);
const levelOf = (lastName: string, level: string) =>
  page
    .getByRole("group", { name: new RegExp(`${lastName}$`) })
    .getByRole("button", { name: level, exact: true });

async function ask(place: number, date: string, subjectId = PERSIAN) {
  const student = students[place];
  if (!student) throw new Error("No such student");
  const { id: studentId, classroomId } = student;
  await repositories.classroomQuestion.create({
    classroomId,
    studentId,
    subjectId,
    date,
    performanceLevel: "good",
  });
}

test("whoever has waited longest in the subject stands first, and goes to the end once asked", async () => {
  await ask(0, "2026-10-28");
  await ask(1, "2026-10-10");
  await ask(2, "2026-10-28");
  await ask(3, "2026-10-28", MATH);
  render(<ClassroomQuestionPage />);
  await until(() => expect(names()).toEqual(["ژیان", "حسینی", "احمدی", "محمدی"]));
  await button("ترتیب پیشنهادی").click();
  expect(names()).toEqual(["احمدی", "حسینی", "ژیان", "محمدی"]);
  await button("ترتیب شماره").click();

  await page.getByRole("textbox", { name: "موضوع پرسش — اختیاری" }).fill("  جمع کسرها ");
  await levelOf("ژیان", "خوب").click();
  await levelOf("احمدی", "تلاش").click();
  // What another device adds meanwhile must not move the rows under her thumb.
  await ask(1, TODAY);
  await button("ذخیره ارزیابی ۲ دانش‌آموز").click();
  await expect.element(page.getByRole("status")).toHaveTextContent("ذخیره شد — ۲ دانش‌آموز ثبت شدند");
  await until(() => expect(names()).toEqual(["محمدی", "احمدی", "حسینی", "ژیان"]));
  await expect.element(save()).toBeDisabled();

  const stored = await db.classroomQuestions.filter(({ note }) => note === "جمع کسرها").toArray();
  expect(
    stored.map(({ date, performanceLevel, subjectId }) => [date, performanceLevel, subjectId]).sort(),
  ).toEqual([
    [TODAY, "good", PERSIAN],
    [TODAY, "needsEffort", PERSIAN],
  ]);
  expect(stored.every((row) => row.score === undefined)).toBe(true);
});

test("a refused save keeps the marks and the topic for another tap", async () => {
  render(<ClassroomQuestionPage />);
  await page.getByRole("textbox").fill("کسر");
  await levelOf("ژیان", "خوب").click();
  setReadOnlyMode(db.name, true);
  await save().click();
  await expect.element(page.getByRole("alert")).toBeVisible();
  setReadOnlyMode(db.name, false);
  await save().click();
  await expect.element(page.getByText("ذخیره شد — ۱ دانش‌آموز ثبت شدند")).toBeVisible();
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
  expect(await db.classroomQuestions.toArray()).toMatchObject([{ note: "کسر", performanceLevel: "good" }]);
});

test("out of 20 the score is stored with its level, and another subject starts empty", async () => {
  await db.classrooms.toCollection().modify({ grade: 7 });
  await seedSubjects(7);
  render(<ClassroomQuestionPage />);
  const score = page.getByRole("textbox", { name: "نمره‌ی زهرا حسینی از ۲۰" });
  await score.fill("16.5");
  await button("ریاضی").click();
  await expect.element(save()).toBeDisabled();
  await expect.element(score).toHaveValue("");
  await score.fill("16.5");
  await save().click();
  await expect.element(page.getByText("ذخیره شد — ۱ دانش‌آموز ثبت شدند")).toBeVisible();
  expect(await db.classroomQuestions.toArray()).toMatchObject([
    { subjectId: "subj_g7_2", score: 16.5, performanceLevel: "good" },
  ]);
});

test("on a page left open over night each answer belongs to the day on which it was given", async () => {
  render(<ClassroomQuestionPage />);
  await levelOf("ژیان", "خوب").click();
  fixClock("2026-11-10T08:00:00+03:30");
  window.dispatchEvent(new Event("focus"));
  await levelOf("ژیان", "خیلی خوب").click();
  await levelOf("احمدی", "خوب").click();
  await save().click();
  await until(async () => {
    const dates = (await db.classroomQuestions.toArray()).map(({ studentId, date }) => [studentId, date]);
    expect(Object.fromEntries(dates)).toEqual({
      [students[3]?.id ?? ""]: TODAY,
      [students[2]?.id ?? ""]: "2026-11-10",
    });
  });
});

test("a chapter's box takes all its topics, and only topics with questions are shown", async () => {
  const examSampleQuestions = [{ type: "short_answer" as const, question: "چند تا؟", answer: "سه" }];
  await seedTopics(5, PERSIAN, [
    { topic: "یک", examSampleQuestions },
    { topic: "دو" },
    { topic: "سه", examSampleQuestions, chapterNumber: 2 },
  ]);
  render(<ClassroomQuestionPage />);
  await button("مشاهده سوالات این درس").click();
  const chapter = page.getByRole("checkbox", { name: "انتخاب کل فصل" }).first();
  await expect.element(page.getByText("سوال نمونه‌ای برای این فصل ثبت نشده")).toBeVisible();
  await button("فصل ۱").click();
  await page.getByRole("checkbox", { name: "دو" }).click();
  await expect.element(chapter).toHaveAttribute("aria-checked", "mixed");
  await chapter.click();
  await expect.element(chapter).toBeChecked();
  await expect.element(page.getByRole("heading", { name: "یک" })).toBeVisible();
  expect(page.getByText(/چند تا؟/).elements()).toHaveLength(1);
  await chapter.click();
  await expect.element(chapter).not.toBeChecked();
});
