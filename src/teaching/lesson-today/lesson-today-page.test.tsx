import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import type { HomeworkSuggestionSheetProps } from "@/assessment/homework/homework-suggestion-sheet";
import { lessonTodayService } from "@/lessons/lesson-today-service";
import { teachingService } from "@/lessons/teaching-service";
import { db } from "@/store/core/db";
import type { Classroom } from "@/store/core/records";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { setPageVisible } from "@/testing/fake-browser";
import { render } from "@/testing/render";
import { seedClassroom, seedLessons, seedSubjects } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { LessonTodayPage } from "./lesson-today-page";

/** Takes the place of the sheet that offers homework, whose own tests know it. */
function HomeworkQuestion({ open, content, onSkip }: HomeworkSuggestionSheetProps) {
  return (
    open && (
      <button type="button" onClick={onSkip}>
        تکلیف {content?.topic}
      </button>
    )
  );
}
vi.mock("@/assessment/homework/homework-suggestion-sheet", () => ({
  HomeworkSuggestionSheet: HomeworkQuestion,
}));

freshDatabase();
beforeEach(() => fixClock("2026-11-09T08:00:00+03:30"));

const TODAY = "2026-11-09";
const [PERSIAN, MATH, SCIENCE] = ["subj_g5_1", "subj_g5_2", "subj_g5_3"] as const;

/** Monday teaches Persian and mathematics, Tuesday science. */
async function classroomOf(grade = 5): Promise<Classroom> {
  const classroom = await seedClassroom({ grade });
  await seedSubjects(grade);
  const place = (dayOfWeek: number, lessonOrder: number, number: number) => ({
    dayOfWeek,
    lessonOrder,
    subjectId: `subj_g${grade}_${number}`,
  });
  await seedLessons(classroom, [place(3, 1, 1), place(3, 2, 2), place(4, 1, 3)]);
  return classroom;
}

function open(query = "") {
  const { hook, searchHook } = memoryLocation({ path: `/lesson-today${query}` });
  render(
    <Router hook={hook} searchHook={searchHook}>
      <LessonTodayPage />
    </Router>,
  );
}

const text = (words: string) => page.getByText(words, { exact: true });
const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const cardOf = (subjectId: string) =>
  page.getByRole("article", { name: subjectId === MATH ? "ریاضی" : "فارسی", exact: true });
const mathButton = (name: string) => cardOf(MATH).getByRole("button", { name, exact: true });
const mathTopic = () => cardOf(MATH).getByRole("heading", { level: 3 });

async function recorded() {
  const records = await repositories.lessonRecord.getAll();
  return records
    .sort((a, b) => (a.createdAt < b.createdAt ? -1 : 1))
    .map((record) => `${record.date} ${record.lessonContentIds.join("+")}`);
}

test("a tap records the lesson, and the next topic stands there", async () => {
  await classroomOf();
  await seedTopics(5, MATH, ["کسر", "مساحت"]);
  open(`?subjectId=${MATH}`);
  await expect.element(mathTopic()).toHaveTextContent("کسر");
  await expect.element(cardOf(MATH)).toBeInViewport({ ratio: 0.9 });
  await mathButton("ثبت تدریس").click();
  await expect.element(mathTopic()).toHaveTextContent("مساحت");
  expect(await recorded()).toEqual([`${TODAY} کسر`]);
  await button("تکلیف کسر").click();
  await expect.element(button("تکلیف کسر")).not.toBeInTheDocument();
  const hint = page.getByText(/^برای ثبت چندتایی/);
  await expect.element(hint).not.toBeInTheDocument();

  await mathButton("ثبت تدریس").click();
  await expect.element(text("همه‌ی مباحث این درس تدریس شده‌اند")).toBeVisible();
  await expect.element(hint).toBeVisible();
});

/** Storing ends only when the test lets it. */
function holdNextRecord(): () => void {
  const { recordLesson } = teachingService;
  let finish = () => {};
  const held = new Promise<void>((resolve) => {
    finish = resolve;
  });
  vi.spyOn(teachingService, "recordLesson").mockImplementationOnce((input) =>
    held.then(() => recordLesson(input)),
  );
  return finish;
}

test("another lesson is recorded while the first is still being stored, and each has its question about homework", async () => {
  await classroomOf();
  await seedTopics(5, PERSIAN, ["خنده‌ی گل", "یلدا"]);
  await seedTopics(5, MATH, ["کسر", "مساحت"]);
  open();
  const finish = holdNextRecord();
  const persianCard = cardOf(PERSIAN);
  await persianCard.getByRole("button", { name: "ثبت تدریس" }).click();
  await expect.element(persianCard.getByRole("button", { name: "در حال ثبت..." })).toBeVisible();
  await button("ریاضی").click();
  await mathButton("ثبت تدریس").click();
  await expect.element(button("تکلیف کسر")).toBeVisible();
  expect(await recorded()).toEqual([`${TODAY} کسر`]);
  await page.getByRole("button", { name: "ریاضی" }).first().click();
  await expect.element(button("بازگشت این جلسه")).toBeDisabled();

  finish();
  await expect.element(persianCard.getByRole("heading", { name: "یلدا" })).toBeInTheDocument();
  await expect.element(button("بازگشت این جلسه")).toBeEnabled();
  await expect.element(button("تکلیف خنده‌ی گل")).not.toBeInTheDocument();
  await button("بستن").click();
  await button("تکلیف کسر").click();
  await button("تکلیف خنده‌ی گل").click();
  await expect.element(button(/^تکلیف/)).not.toBeInTheDocument();
});

test("a refused lesson's error goes once another is recorded, which it would seem to mean", async () => {
  await classroomOf();
  await seedTopics(5, PERSIAN, ["یلدا"]);
  await seedTopics(5, MATH, ["کسر"]);
  open();
  vi.spyOn(teachingService, "recordLesson").mockRejectedValueOnce(new Error("full"));
  await cardOf(PERSIAN).getByRole("button", { name: "ثبت تدریس" }).click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در ثبت تدریس");
  await button("ریاضی").click();
  await mathButton("ثبت تدریس").click();
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
});

test("a refused lesson's error goes once another record is taken back", async () => {
  const { id } = await classroomOf();
  await seedTopics(5, PERSIAN, ["یلدا"]);
  await seedTopics(5, MATH, ["کسر"]);
  await teachingService.recordLesson({ classroomId: id, subjectId: MATH, lessonContentIds: ["کسر"] });
  open();
  vi.spyOn(teachingService, "recordLesson").mockRejectedValueOnce(new Error("full"));
  await cardOf(PERSIAN).getByRole("button", { name: "ثبت تدریس" }).click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در ثبت تدریس");
  await page.getByRole("button", { name: "ریاضی" }).first().click();
  await button("بازگشت این جلسه").click();
  await button("بله، برگردان").click();
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
});

test("the subject of the address doesn't pull its card back under the thumb", async () => {
  await classroomOf();
  await seedTopics(5, PERSIAN, ["خنده‌ی گل", "یلدا"]);
  open(`?subjectId=${MATH}`);
  await expect.element(cardOf(MATH)).toBeInViewport({ ratio: 0.9 });
  await button("فارسی").click();
  await cardOf(PERSIAN).getByRole("button", { name: "ثبت تدریس" }).click();
  await expect.element(cardOf(PERSIAN).getByRole("heading", { name: "یلدا" })).toBeVisible();
  await expect.element(page.getByRole("button", { name: "فارسی", pressed: true })).toBeVisible();
  await expect.element(cardOf(PERSIAN)).toBeInViewport({ ratio: 0.9 });
});

test.each([
  ["ثبت کردن", ["کسر", "مساحت", "حجم"], "زاویه"],
  ["رد کردن", ["حجم"], "زاویه"],
])("teaching ahead asks about the topics before: %s", async (answer, ids, next) => {
  await classroomOf();
  await seedTopics(5, MATH, ["کسر", "مساحت", "حجم", "زاویه"]);
  open(`?subjectId=${MATH}`);
  await mathButton("مبحث بعدی").click();
  await mathButton("مبحث بعدی").click();
  await mathButton("ثبت تدریس").click();
  await expect.element(page.getByText(/^۲ مبحث تدریس‌نشده/)).toBeVisible();
  expect(await recorded()).toEqual([]);
  await page.getByRole("button", { name: new RegExp(`^${answer}`) }).click();
  await expect.element(mathTopic()).toHaveTextContent(next);
  await expect.element(button("تکلیف حجم")).toBeVisible();
  expect((await recorded()).sort()).toEqual(ids.map((id) => `${TODAY} ${id}`).sort());
});

test("what she records just after midnight belongs to the day that the page shows", async () => {
  await classroomOf();
  await seedTopics(5, PERSIAN, ["خنده‌ی گل"]);
  await seedTopics(5, MATH, ["کسر", "مساحت"]);
  open(`?subjectId=${MATH}`);
  await mathButton("مبحث بعدی").click();
  await mathButton("ثبت تدریس").click();
  await expect.element(page.getByText(/^۱ مبحث تدریس‌نشده/)).toBeVisible();
  fixClock("2026-11-10T00:01:00+03:30");
  await page.getByRole("button", { name: /^ثبت کردن/ }).click();
  await expect.element(button("تکلیف مساحت")).toBeVisible();
  expect((await recorded()).sort()).toEqual([`${TODAY} کسر`, `${TODAY} مساحت`].sort());
});

test("after a refusal the chosen topic stays, and the next tap asks anew", async () => {
  await classroomOf();
  await seedTopics(5, MATH, ["کسر", "مساحت"]);
  open(`?subjectId=${MATH}`);
  await mathButton("مبحث بعدی").click();
  await mathButton("ثبت تدریس").click();
  setReadOnlyMode(db.name, true);
  await page.getByRole("button", { name: /^رد کردن/ }).click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("فقط‌خواندنی");
  await expect.element(mathTopic()).toHaveTextContent("مساحت");
  setReadOnlyMode(db.name, false);
  await mathButton("ثبت تدریس").click();
  await page.getByRole("button", { name: /^رد کردن/ }).click();
  await expect.element(mathTopic()).toHaveTextContent("کسر");
  expect(await recorded()).toEqual([`${TODAY} مساحت`]);
});

test("a topic put off comes back at the end, and says so", async () => {
  const { id } = await classroomOf();
  await seedTopics(5, MATH, ["کسر"]);
  await teachingService.skipTopic(id, MATH, "کسر");
  open(`?subjectId=${MATH}`);
  await expect.element(page.getByText(/^این مبحث را به تعویق انداخته بودی/)).toBeVisible();
  await expect.element(text("در انتظار تدریس (تعویق)")).toBeVisible();
  await mathButton("ثبت تدریس").click();
  await expect.element(text("همه‌ی مباحث این درس تدریس شده‌اند")).toBeVisible();
});

test("a catch-up session records both topics, unless it is cancelled", async () => {
  const { id } = await classroomOf();
  await seedTopics(5, MATH, ["کسر", "مساحت", "حجم", "زاویه"]);
  const merge = (first: string, second: string) =>
    repositories.mergedSession.create({
      classroomId: id,
      sourceItems: [first, second].map((topic) => ({
        subjectId: MATH,
        lessonContentId: topic,
        lessonContentTitle: topic,
      })),
      mergedPlan: {
        topic: `${first} با ${second}`,
        specificObjectives: ["هدف"],
        // In place of steps, as in early sessions.
        teacherActivity: [`${first} را نشان بده`],
        summary: "جمع‌بندی",
        estimatedTime: 45,
      },
      rationale: "",
      focusGuidance: "آرام برو",
    });
  await merge("کسر", "مساحت");
  await merge("حجم", "زاویه");
  open(`?subjectId=${MATH}`);
  await expect.element(text("کسر + مساحت")).toBeVisible();
  await expect.element(text("کسر را نشان بده")).toBeVisible();
  await button("ثبت هر دو مبحث یکجا").click();
  await expect.element(text("حجم + زاویه")).toBeVisible();
  expect(await recorded()).toEqual([`${TODAY} کسر+مساحت`]);
  await button("لغو").click();
  await expect.element(mathTopic()).toHaveTextContent(/^حجم$/);
  await expect.element(mathButton("ثبت تدریس")).toBeVisible();
});

test("a wrong record is taken back", async () => {
  await classroomOf();
  await seedTopics(5, MATH, ["کسر", "مساحت"]);
  open(`?subjectId=${MATH}`);
  await mathButton("ثبت تدریس").click();
  await expect.element(mathTopic()).toHaveTextContent("مساحت");
  await page.getByRole("button", { name: "ریاضی" }).first().click();
  await button("بازگشت این جلسه").click();
  await expect.element(text("ثبت تدریس حذف می‌شود")).toBeVisible();
  await button("بله، برگردان").click();
  await expect.element(mathTopic()).toHaveTextContent("کسر");
  expect(await recorded()).toEqual([]);
});

test("what was recorded today comes together with the lessons and pushes nothing down", async () => {
  const { id } = await classroomOf();
  await seedTopics(5, MATH, ["کسر", "مساحت"]);
  await teachingService.recordLesson({ classroomId: id, subjectId: MATH, lessonContentIds: ["کسر"] });
  const jumps: boolean[] = [];
  const watcher = new MutationObserver(() => {
    const hasReview = document.body.textContent?.includes("مرور تدریس");
    jumps.push(!!hasReview && document.querySelector(".skeleton") !== null);
  });
  watcher.observe(document.body, { childList: true, subtree: true });
  open(`?subjectId=${MATH}`);
  await expect.element(text("مرور تدریس")).toBeVisible();
  await expect.element(mathTopic()).toHaveTextContent("مساحت");
  watcher.disconnect();
  expect(jumps).not.toContain(true);
});

test("a secondary class records without topics", async () => {
  await classroomOf(8);
  open();
  await cardOf(PERSIAN).getByRole("button", { name: "ثبت تدریس امروز" }).click();
  await expect.element(text("تدریس امروز ثبت شد")).toBeVisible();
  expect(await recorded()).toEqual([`${TODAY} `]);
});

test("closing the day records what is ticked, and shows the next one", async () => {
  const { id } = await classroomOf();
  await seedTopics(5, MATH, ["کسر"]);
  await seedTopics(5, PERSIAN, ["خنده‌ی گل"]);
  await seedTopics(5, SCIENCE, ["آب"]);
  open();
  await button("اتمام امروز").click();
  await page.getByRole("checkbox", { name: "تیک ریاضی — کسر" }).click();
  setReadOnlyMode(db.name, true);
  await button("ثبت و اتمام روز").click();
  await expect.element(page.getByRole("dialog").getByRole("alert")).toHaveTextContent("فقط‌خواندنی");
  setReadOnlyMode(db.name, false);
  // Recorded elsewhere meanwhile: it is not recorded again.
  await teachingService.recordLesson({ classroomId: id, subjectId: MATH, lessonContentIds: ["کسر"] });
  await button("ثبت و اتمام روز").click();
  await expect.element(text("همه‌ی درس‌های تیک‌خورده ثبت شد ✓")).toBeVisible();
  await expect.element(page.getByRole("heading", { name: "مرور و برنامه‌ریزی" })).toBeVisible();
  await expect.element(text("برنامه: سه‌شنبه ۱۹ آبان ۱۴۰۵")).toBeVisible();
  await expect.element(page.getByRole("article")).toHaveTextContent("آب");
  expect(await recorded()).toEqual([`${TODAY} کسر`]);
});

test("a day that is closed the next morning stays the day on which she began", async () => {
  await classroomOf();
  await seedTopics(5, MATH, ["کسر"]);
  open();
  await button("اتمام امروز").click();
  await page.getByRole("checkbox", { name: "تیک ریاضی — کسر" }).click();
  fixClock("2026-11-10T07:30:00+03:30");
  window.dispatchEvent(new Event("focus"));
  await button("ثبت و اتمام روز").click();
  await expect.element(text("سه‌شنبه ۱۹ آبان ۱۴۰۵")).toBeVisible();
  await expect.element(text("همه‌ی درس‌های تیک‌خورده ثبت شد ✓")).toBeVisible();
  expect(await recorded()).toEqual([`${TODAY} کسر`]);
  await expect.element(page.getByRole("heading", { name: "امروز تدریس می‌کنی" })).toBeVisible();
});

test.each([
  ["without a lesson", [], "روز بسته شد؛ هیچ درسی ثبت نشد"],
  ["after lessons recorded one by one", ["کسر"], "روز بسته شد"],
])("a day closed without ticks, %s", async (_, lessonContentIds, message) => {
  const { id } = await classroomOf();
  await seedTopics(5, MATH, ["کسر"]);
  if (lessonContentIds.length) {
    await teachingService.recordLesson({ classroomId: id, subjectId: MATH, lessonContentIds });
  }
  open();
  await button("اتمام امروز").click();
  await button("اتمام روز").click();
  await expect.element(text(message)).toBeVisible();

  // The page stays open over night.
  fixClock("2026-11-10T08:00:00+03:30");
  setPageVisible(true);
  await expect.element(page.getByRole("heading", { name: "امروز تدریس می‌کنی" })).toBeVisible();
  await expect.element(page.getByText(/روز بسته شد/)).not.toBeInTheDocument();
});

test("in a preview a record still carries today's date", async () => {
  const { id } = await classroomOf();
  await seedTopics(5, SCIENCE, ["آب", "خاک"]);
  await lessonTodayService.markDayEnded(TODAY, id);
  open();
  await button("ثبت تدریس").click();
  await expect.element(page.getByRole("heading", { name: "خاک" })).toBeVisible();
  expect(await recorded()).toEqual([`${TODAY} آب`]);
});

test("a day without lessons leads to the timetable", async () => {
  await seedClassroom();
  open();
  await expect.element(text("برنامه‌ای برای امروز ثبت نشده")).toBeVisible();
  await expect.element(page.getByRole("link", { name: "تنظیم برنامه‌ی هفتگی" })).toBeVisible();
});
