import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { lessonPlanEditService } from "@/content/plan/lesson-plan-edit-service";
import { hasPendingWork } from "@/shell/classroom/pending-work";
import { db } from "@/store/core/db";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedClassroom, seedStudents, seedSubjects } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { until } from "@/testing/until";
import { NewExamPage } from "./new-exam-page";

freshDatabase();

const TODAY = "2026-11-09";
const PERSIAN = "subj_g5_1";

beforeEach(async () => {
  fixClock(`${TODAY}T08:00:00+03:30`);
  const classroom = await seedClassroom({ grade: 5 });
  await seedSubjects(5);
  await seedStudents(classroom, 2);
});

/** With the frame's room for the navigation, without which the save button lies over the last students. */
const open = () =>
  render(
    <div className="pb-40">
      <NewExamPage />
    </div>,
  );
const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const tableOfExpectations = page.getByRole("radio", { name: "جدول انتظارات" });
const save = () => page.getByRole("button", { name: /^ذخیره نتایج/ });
const words = (text: string) => page.getByText(text, { exact: true });
const levelOf = (name: string, level: string) =>
  page.getByRole("group", { name, exact: true }).getByRole("button", { name: level, exact: true });
const rate = (name: string, row: string, level: string) =>
  button(`${name} — انتظار ${row} — ${level}`).click();

async function choose(sheet: string, ...options: string[]) {
  await button(sheet).click();
  for (const option of options) await page.getByRole("dialog").getByRole("button", { name: option }).click();
  await button("تأیید").click();
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
}

test("one level for each student, with what the exam was about", async () => {
  await seedTopics(5, PERSIAN, ["یک", { topic: "دو", chapterNumber: 3 }]);
  open();
  await choose("انتخاب فصل", "انتخاب همه");
  await choose("همه‌ی مبحث‌های فصل", "فصل ۳ — دو");
  await button("املا").click();
  await button("تعیین صفحات").click();
  await page.getByRole("textbox", { name: "از صفحه" }).fill("20");
  await page.getByRole("textbox", { name: "تا صفحه" }).fill("۱۲");
  await expect.element(save()).toBeDisabled();
  await levelOf("علی محمدی", "خوب").click();
  await expect.poll(hasPendingWork).toBe(true);
  await button("ذخیره نتایج ۱ دانش‌آموز").click();
  await expect.element(words("ارزشیابی با موفقیت ذخیره شد")).toBeVisible();
  await expect.poll(hasPendingWork).toBe(false);

  const [exam] = await db.exams.toArray();
  expect(exam).toMatchObject({
    subjectId: PERSIAN,
    date: TODAY,
    title: "فصل ۱، ۳ — صفحات ۱۲–۲۰ — املا — دو",
    chapterNumbers: [1, 3],
    extraTypes: ["dictation"],
    lessonContentIds: ["دو"],
    pageFrom: 12,
    pageTo: 20,
  });
  const results = await db.examResults.toArray();
  expect(results).toMatchObject([{ examId: exam?.id, level: "good" }]);
  expect(results[0]?.score).toBeUndefined();

  // By keys she is led on, not back to the top of the page.
  await userEvent.keyboard("{Tab}{Enter}");
  await expect.element(words("۲ فصل انتخاب شده")).toBeVisible();
  await expect.element(save()).toBeDisabled();
});

test("only complete tables count, and give the level in their middle", async () => {
  await seedTopics(5, PERSIAN, [
    { topic: "یک", sessionObjectives: ["بخواند", "بنویسد"] },
    { topic: "دو", chapterNumber: 2, sessionObjectives: ["بگوید"] },
  ]);
  open();
  await tableOfExpectations.click();
  await expect.element(words("جدول انتظارات این درس خالی است")).toBeVisible();
  await choose("انتخاب فصل", "انتخاب همه");
  await rate("علی محمدی", "۱", "خوب");
  await rate("علی محمدی", "۲", "نیاز به تلاش بیشتر");
  await expect.element(save()).toBeDisabled();
  await expect.poll(hasPendingWork).toBe(true);
  await rate("علی محمدی", "۳", "خیلی خوب");
  await rate("زهرا حسینی", "۱", "خوب");
  await expect.element(page.getByRole("img", { name: "جدول این دانش‌آموز کامل شد" })).toBeVisible();

  // Without the second chapter the table is shorter, and what was rated there is not stored.
  await choose("۲ فصل انتخاب شده", "فصل ۲");
  await button("ذخیره نتایج ۱ دانش‌آموز").click();
  await expect.element(words("ارزشیابی با موفقیت ذخیره شد")).toBeVisible();
  expect(await db.examResults.toArray()).toMatchObject([
    { level: "needsEffort", expectationLevels: { "یک:0": "good", "یک:1": "needsEffort" } },
  ]);
  expect(Object.keys((await db.examResults.toArray())[0]?.expectationLevels ?? {})).toHaveLength(2);
  expect((await db.exams.toArray())[0]?.objectives).toEqual({
    "یک:0": { text: "بخواند", topic: "یک", chapterNumber: 1 },
    "یک:1": { text: "بنویسد", topic: "یک", chapterNumber: 1 },
  });
});

test("what she rates keeps its words, though the plan is changed in another window meanwhile", async () => {
  await seedTopics(5, PERSIAN, [{ topic: "یک", sessionObjectives: ["بخواند", "بنویسد"] }]);
  open();
  await choose("انتخاب فصل", "انتخاب همه");
  await tableOfExpectations.click();
  await rate("علی محمدی", "۱", "خوب");
  await rate("علی محمدی", "۲", "نیاز به تلاش بیشتر");
  await lessonPlanEditService.edit("یک", {
    topic: "تازه",
    sessionObjectives: ["گوش کند", "بخواند", "بنویسد"],
  });
  await button("همه‌ی مبحث‌های فصل").click();
  await expect.element(page.getByRole("dialog").getByText("فصل ۱ — تازه")).toBeVisible();
  await button("تأیید").click();

  await button("ذخیره نتایج ۱ دانش‌آموز").click();
  await expect.element(words("ارزشیابی با موفقیت ذخیره شد")).toBeVisible();
  expect(await db.examResults.toArray()).toMatchObject([
    { expectationLevels: { "یک:0": "good", "یک:1": "needsEffort" } },
  ]);
  expect((await db.exams.toArray())[0]?.objectives).toMatchObject({
    "یک:0": { text: "بخواند" },
    "یک:1": { text: "بنویسد" },
  });

  // The next exam is rated by the plan as it is by then.
  await button("ثبت ارزشیابی جدید").click();
  await expect.element(words("۱. گوش کند").first()).toBeVisible();
});

test("a refused save leaves no exam behind and keeps all marks", async () => {
  open();
  await levelOf("علی محمدی", "خوب").click();
  setReadOnlyMode(db.name, true);
  await save().click();
  await expect.element(page.getByRole("alert")).toBeVisible();
  setReadOnlyMode(db.name, false);
  const refuse = () => {
    throw new Error("The disk is full");
  };
  db.examResults.hook("creating", refuse);
  await save().click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در ذخیره");
  db.examResults.hook("creating").unsubscribe(refuse);
  expect(await db.exams.count()).toBe(0);
  await save().click();
  await expect.element(words("ارزشیابی با موفقیت ذخیره شد")).toBeVisible();
  expect(await db.exams.count()).toBe(1);
});

test("a mark given while the exam is being stored is part of it", async () => {
  open();
  await levelOf("علی محمدی", "خوب").click();
  const late = levelOf("زهرا حسینی", "خیلی خوب").element();
  const tapLate = () => {
    db.examResults.hook("creating").unsubscribe(tapLate);
    if (late instanceof HTMLElement) late.click();
  };
  db.examResults.hook("creating", tapLate);
  await save().click();
  await expect.element(words("ارزشیابی با موفقیت ذخیره شد")).toBeVisible();
  const [exam, ...others] = await repositories.exam.getAll();
  expect(others).toEqual([]);
  const results = await repositories.examResult.getByExam(exam?.id ?? "");
  expect(results.map(({ level }) => level).sort()).toEqual(["good", "veryGood"]);
});

test("art is assessed by activities, and another subject keeps the marks but nothing of the choice", async () => {
  await seedTopics(5, "subj_g5_7", [{ topic: "چاپ با برگ", sessionObjectives: ["رنگ بسازد"] }]);
  open();
  await levelOf("علی محمدی", "خوب").click();
  const choice = tableOfExpectations.element();
  await button("هنر").click();
  await expect.element(button("نقاشی")).toBeVisible();
  await tableOfExpectations.click();
  expect(choice.isConnected).toBe(true);
  await expect.element(words("هنوز فعالیتی انتخاب نکرده‌ای")).toBeVisible();
  await button("نقاشی").click();
  await expect.element(words("فصل ۱ — چاپ با برگ")).toBeVisible();
  await button("ورزش").click();
  await expect.element(levelOf("علی محمدی", "خوب")).toHaveAttribute("aria-pressed", "true");
  await button("هنر").click();
  await expect.element(button("نقاشی")).toHaveAttribute("aria-pressed", "false");
  await button("ذخیره نتایج ۱ دانش‌آموز").click();
  await until(async () => expect(await db.exams.toArray()).toMatchObject([{ subjectId: "subj_g5_7" }]));
  expect((await db.exams.toArray())[0]?.activityTypes).toBeUndefined();
});

test("out of 20 each result has its score, and a page left open over night means the new day", async () => {
  await db.classrooms.toCollection().modify({ grade: 7 });
  await seedSubjects(7);
  open();
  const score = (name: string) => page.getByRole("textbox", { name: `نمره‌ی ${name} از ۲۰` });
  await expect.element(score("علی محمدی")).toBeVisible();
  fixClock("2026-11-10T08:00:00+03:30");
  window.dispatchEvent(new Event("focus"));
  await score("علی محمدی").fill("0");
  await score("زهرا حسینی").fill("18");
  await score("زهرا حسینی").clear();
  await expect.element(tableOfExpectations).not.toBeInTheDocument();
  await save().click();
  await until(async () => expect(await db.exams.toArray()).toMatchObject([{ date: "2026-11-10" }]));
  expect(await db.examResults.toArray()).toMatchObject([{ score: 0, level: "needsEffort" }]);
});

test("marks of yesterday are put on today by emptying the date", async () => {
  open();
  await levelOf("علی محمدی", "خوب").click();
  fixClock("2026-11-10T08:00:00+03:30");
  window.dispatchEvent(new Event("focus"));
  await button("پاک کردن تاریخ").click();
  await expect.element(button("پاک کردن تاریخ")).not.toBeInTheDocument();
  await save().click();
  await until(async () => expect(await db.exams.toArray()).toMatchObject([{ date: "2026-11-10" }]));
});

test("while a field holds what is no score nothing is stored, and she is led to that field", async () => {
  await db.classrooms.toCollection().modify({ grade: 7 });
  await seedSubjects(7);
  open();
  const score = (name: string) => page.getByRole("textbox", { name: `نمره‌ی ${name} از ۲۰` });
  await score("زهرا حسینی").fill("17.3");
  await userEvent.keyboard("{Enter}18");
  await expect.element(score("علی محمدی")).toHaveValue("18");
  await save().click();
  await expect.element(score("زهرا حسینی")).toHaveFocus();
  await expect.element(page.getByRole("alert")).toHaveTextContent("گام نمره ۰٫۲۵ است");
  expect(await db.exams.count()).toBe(0);
  await score("زهرا حسینی").fill("17.25");
  await button("ذخیره نتایج ۲ دانش‌آموز").click();
  await expect.element(words("ارزشیابی با موفقیت ذخیره شد")).toBeVisible();
  expect(await db.examResults.count()).toBe(2);
});

test("a page number that she corrects stays in order, whatever digits her keyboard writes", async () => {
  open();
  await button("تعیین صفحات").click();
  const field = page.getByRole("textbox", { name: "از صفحه" });
  await field.fill("۱۴");
  (field.element() as HTMLInputElement).setSelectionRange(1, 1);
  await userEvent.keyboard("23");
  await expect.element(field).toHaveValue("۱۲۳۴");
});
