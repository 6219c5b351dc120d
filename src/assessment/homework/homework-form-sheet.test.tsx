import { useState } from "react";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { teachingService } from "@/lessons/teaching-service";
import { getPendingWork } from "@/shell/classroom/pending-work";
import { db } from "@/store/core/db";
import type { Classroom, HomeworkLevel } from "@/store/core/records";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { seedClassroom, seedLessons, seedStudents, seedSubjects } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { until } from "@/testing/until";
import { homeworkService } from "../homework-service";
import { HomeworkFormSheet } from "./homework-form-sheet";
import { NewHomeworkSheet } from "./new-homework-sheet";

freshDatabase();

const GRADE = 5;
const MATH = "subj_g5_2";
const suggest = (level: HomeworkLevel, text: string) => ({ level, text });
let classroom: Classroom;

/** A Saturday. Mathematics was taught and comes again on Monday, science on Tuesday; both have suggestions, but nothing was taught in science. */
beforeEach(async () => {
  localStorage.clear();
  fixClock("2026-11-07T12:00:00+03:30");
  classroom = await seedClassroom({ grade: GRADE });
  await seedSubjects(GRADE);
  await seedLessons(classroom, [
    { dayOfWeek: 3, lessonOrder: 1, subjectId: MATH },
    { dayOfWeek: 4, lessonOrder: 1, subjectId: "subj_g5_3" },
  ]);
  await seedTopics(GRADE, MATH, [
    { topic: "جمع", homeworkSuggestions: [suggest("general", "کهنه")] },
    {
      topic: "ضرب",
      sessionObjectives: ["هدف یک", "هدف دو", "هدف سه"],
      homeworkSuggestions: [
        suggest("general", "صفحه ۱۲"),
        suggest("creative", "بازی"),
        suggest("group", " "),
      ],
    },
  ]);
  await teachingService.recordLesson({
    classroomId: classroom.id,
    subjectId: MATH,
    lessonContentIds: ["ضرب", "جمع"],
  });
});

const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const text = () => page.getByRole("textbox", { name: "متن تکلیف" });
const save = () => button("ثبت تکلیف").click();

function Sheet() {
  const [open, setOpen] = useState(true);
  return (
    <>
      {!open && (
        <button type="button" onClick={() => setOpen(true)}>
          باز کن
        </button>
      )}
      <NewHomeworkSheet open={open} onClose={() => setOpen(false)} />
    </>
  );
}

test("two taps store the suggestion of the lesson taught last, due when the subject comes next", async () => {
  render(<Sheet />);
  await button("ریاضی").click();
  await expect.element(text()).toHaveValue("صفحه ۱۲");
  await expect.element(page.getByText("۱۸ آبان ۱۴۰۵")).toBeVisible();
  await save();
  await expect.element(button("باز کن")).toBeVisible();
  expect(await db.homework.toArray()).toMatchObject([
    {
      classroomId: classroom.id,
      subjectId: MATH,
      title: "صفحه ۱۲",
      dueDate: "2026-11-09",
      difficultyLevel: "general",
      generatedByAI: false,
      lessonContentId: "ضرب",
    },
  ]);
});

test("suggestions follow level and subject, but never take the place of her own words", async () => {
  render(<Sheet />);
  await button("ریاضی").click();
  await button("خلاقانه").click();
  await expect.element(text()).toHaveValue("بازی");
  await button("گروهی").click();
  await expect.element(text()).toHaveValue("بازی");
  await button("تغییر درس").click();
  await button("علوم").click();
  await expect.element(text()).toHaveValue("");
  await expect.element(page.getByRole("link", { name: "رفتن به ثبت تدریس" })).toBeVisible();
  await expect.element(page.getByText("۱۹ آبان ۱۴۰۵")).toBeVisible();

  await text().fill("مشاهده‌ی ماه");
  await button("تغییر درس").click();
  await button("ریاضی").click();
  await button("عمومی").click();
  await expect.element(text()).toHaveValue("مشاهده‌ی ماه");
  await button("ثبت دستی بدون پیشنهاد").click();
  await expect.element(text()).toHaveValue("مشاهده‌ی ماه");
  await button("بازگشت به حالت هوشمند").click();
  await text().fill("");
  await button("عمومی").click();
  await expect.element(text()).toHaveValue("صفحه ۱۲");
});

test("a refused save keeps the words, a stray tap too, and the next opening starts anew", async () => {
  render(<Sheet />);
  await button("ثبت دستی بدون پیشنهاد").click();
  await save();
  await expect.element(page.getByText("انتخاب درس الزامی است")).toBeVisible();
  await expect.element(page.getByText("متن تکلیف باید حداقل ۲ کاراکتر باشد")).toBeVisible();
  await page.getByRole("radio", { name: "علوم" }).click();
  await text().fill("  ");
  setReadOnlyMode(db.name, true);
  await save();
  await expect.element(page.getByRole("alert")).toBeVisible();
  await userEvent.click(document.body, { position: { x: 5, y: 5 } });
  await expect.element(text()).toHaveValue("  ");
  expect(getPendingWork()).toHaveLength(1);

  await button("بستن").click();
  await button("باز کن").click();
  await expect.element(page.getByText("درس را انتخاب کن")).toBeVisible();
  expect(getPendingWork()).toEqual([]);
  setReadOnlyMode(db.name, false);
  await button("علوم").click();
  await expect.element(text()).toHaveValue("");
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
});

test("what is missing comes into sight at every try, however little room the keyboard leaves", async () => {
  const { innerWidth, innerHeight } = window;
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  await page.viewport(360, 380);
  render(<Sheet />);
  await button("ثبت دستی بدون پیشنهاد").click();
  await text().fill("صفحه ۱۲");
  for (const _ of [1, 2]) {
    text().element().scrollIntoView();
    await expect.element(page.getByRole("radio", { name: "علوم" })).not.toBeInViewport();
    await save();
    await expect.element(page.getByText("انتخاب درس الزامی است")).toBeInViewport();
  }
});

test("an edited homework keeps what the form doesn't show, and takes the suggestions of its lesson", async () => {
  const values = { subjectId: MATH, title: "تمرین", description: "با مداد", dueDate: "2026-11-01" };
  const homework = await homeworkService.createHomework(classroom.id, values, "ضرب");
  const onSubmit = vi.fn();
  render(
    <HomeworkFormSheet
      open
      onClose={() => {}}
      preselectedSubjectId={MATH}
      preselectedSubjectName="ریاضی"
      homeworkToEdit={{ ...homework, subjectName: "ریاضی", subjectColor: "" }}
      isSubmitting={false}
      error={undefined}
      onSubmit={onSubmit}
    />,
  );
  await expect.element(page.getByRole("dialog", { name: "ویرایش تکلیف — ریاضی" })).toBeVisible();
  await expect.element(text()).toHaveValue("تمرین");
  await until(async () => {
    await button("خلاقانه").click();
    await expect.element(text()).toHaveValue("بازی");
  });
  await button("پاک کردن تاریخ").click();
  await button("ذخیره تغییرات").click();
  expect(onSubmit).toHaveBeenCalledWith(
    {
      subjectId: MATH,
      title: "بازی",
      description: "با مداد",
      dueDate: undefined,
      difficultyLevel: "creative",
    },
    undefined,
  );
});

test("a draft stands below her own words, without names of strangers, until another takes its place or the subject changes", async () => {
  await seedStudents(classroom, 1, { firstName: "مریم", lastName: "نادری" });
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  const server = installServer();
  const answers: ((reply: object) => void)[] = [];
  server.answer("POST /ai/generate", async () => ({
    text: JSON.stringify(await new Promise<object>((resolve) => answers.push(resolve))),
  }));
  render(<Sheet />);
  await button("ریاضی").click();
  await button("ضرب").click();
  await expect.element(button("در حال تولید تکلیف...")).toBeVisible();
  await text().fill("اول بخوان");
  await until(() => expect(answers).toHaveLength(1));
  answers[0]?.({ title: " خرید ", description: "فهرست بنویس. به زهرا زنگ بزن." });
  await expect.element(text()).toHaveValue("اول بخوان\n\nخرید\n\nفهرست بنویس.");
  expect(server.bodiesOf("POST /ai/generate")[0].prompt).toContain("هدف یک — هدف دو\n");

  await button("ضرب").click();
  await until(() => expect(answers).toHaveLength(2));
  await button("چالشی").click();
  answers[1]?.({ title: "دیر", description: "" });
  await button("ضرب").click();
  await until(() => expect(answers).toHaveLength(3));
  answers[2]?.({ title: "" });
  await expect.element(page.getByText("پاسخ AI قابل خواندن نبود")).toBeVisible();
  await expect.element(text()).toHaveValue("اول بخوان\n\nخرید\n\nفهرست بنویس.");
  await button("عمومی").click();
  await expect.element(page.getByText("پاسخ AI قابل خواندن نبود")).not.toBeInTheDocument();

  await text().fill("اول بخوان\n\nخرید\n\nفهرست بنویس. بعد جمع بزن.");
  await button("ضرب").click();
  await until(() => expect(answers).toHaveLength(4));
  answers[3]?.({ title: "فروش", description: "" });
  await expect.element(text()).toHaveValue("اول بخوان\n\nفروش بعد جمع بزن.");
  await text().fill("اول بخوان\n\nفروش");
  await button("ثبت دستی بدون پیشنهاد").click();
  await page.getByRole("radio", { name: "ریاضی" }).click();
  await expect.element(text()).toHaveValue("اول بخوان\n\nفروش");
  await button("بازگشت به حالت هوشمند").click();
  await button("تغییر درس").click();
  await button("علوم").click();
  await expect.element(text()).toHaveValue("اول بخوان");
});
