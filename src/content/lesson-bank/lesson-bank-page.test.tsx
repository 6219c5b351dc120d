import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { blankDraft } from "@/content/model/lesson-plan-draft";
import { lessonPlanEditService } from "@/content/plan/lesson-plan-edit-service";
import { sha256 } from "@/platform/sha256";
import { adoptActiveClassroom } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { seedClassroom, seedSubjects } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { LessonBankPage } from "./lesson-bank-page";

freshDatabase();

const [PERSIAN, MATHS] = ["subj_g3_1", "subj_g3_2"] as const;
const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const row = (topic: string) => page.getByRole("listitem").filter({ hasText: topic });
const search = () => page.getByRole("textbox", { name: "جست‌وجو در عنوان مباحث" });

function open(query = "") {
  const { hook, searchHook } = memoryLocation({ path: `/lesson-bank${query}` });
  render(
    <Router hook={hook} searchHook={searchHook}>
      <LessonBankPage />
    </Router>,
  );
}

async function seedClass() {
  const classroom = await seedClassroom({ grade: 3 });
  await seedSubjects(3);
  return classroom;
}

test("a teacher who comes here first gets the topics of her grade from the server", async () => {
  await adoptActiveClassroom((await seedClass()).id);
  const topic = { grade: 3, subjectId: PERSIAN, section: 1, chapterNumber: 1, planOrder: 1 };
  const file = JSON.stringify({
    grade: 3,
    topics: [{ ...topic, id: "t1", topic: "ستایش", pageStart: 1, pageEnd: 2 }],
  });
  const checksum = await sha256(new TextEncoder().encode(file));
  const url = URL.createObjectURL(new Blob([file]));
  installServer().answer("GET /content/manifest", () => ({ packages: [], index: { url, checksum } }));
  open();
  await expect.element(row("ستایش")).toBeVisible();
});

test("each topic tells where the class stands with it", async () => {
  const { id: classroomId } = await seedClass();
  const other = await seedClassroom({ grade: 3, isActive: false });
  await seedTopics(3, PERSIAN, ["تدریس‌شده", "ردشده", "عقب‌افتاده", "قدیمی", "کلاس دیگر"]);
  const lesson = { subjectId: PERSIAN, date: "2026-10-05", completed: false };
  await repositories.lessonRecord.create({ ...lesson, classroomId, lessonContentIds: ["تدریس‌شده"] });
  await repositories.lessonRecord.create({
    ...lesson,
    classroomId: other.id,
    lessonContentIds: ["کلاس دیگر"],
  });
  const skip = { classroomId, subjectId: PERSIAN };
  await repositories.skippedTopic.create({ ...skip, lessonContentId: "تدریس‌شده", kind: "dropped" });
  await repositories.skippedTopic.create({ ...skip, lessonContentId: "ردشده", kind: "dropped" });
  await repositories.skippedTopic.create({ ...skip, lessonContentId: "عقب‌افتاده" });
  await repositories.skippedTopic.create({ ...skip, lessonContentId: "قدیمی", kind: "taught_already" });
  open();
  await expect.element(row("تدریس‌شده")).toHaveTextContent("تدریس شده · صفحه ۱۰");
  await expect.element(row("ردشده")).toHaveTextContent("تدریس نمی‌شود");
  await expect.element(row("عقب‌افتاده")).toHaveTextContent("در انتظار تدریس");
  await expect.element(row("قدیمی")).toHaveTextContent("پیش‌رو");
  await expect.element(row("کلاس دیگر")).toHaveTextContent("پیش‌رو");
});

test("a topic is found by chapter and by any keyboard, and each subject keeps what was looked for", async () => {
  await seedClass();
  await seedTopics(3, PERSIAN, [
    { topic: "یادآوری", chapterNumber: 0 },
    { topic: "کتاب‌خوانی", chapterNumber: 1 },
    { topic: "کتابخانه", chapterNumber: 2 },
  ]);
  await seedTopics(3, MATHS, ["جمع"]);
  open();
  await expect.element(page.getByRole("heading", { name: "مرور · ۱ مبحث" })).toBeVisible();
  await search().first().fill("كتاب خواني");
  await expect.element(row("کتابخانه")).not.toBeInTheDocument();
  await expect.element(row("کتاب‌خوانی")).toBeVisible();
  await button("فصل ۲").click();
  await expect.element(page.getByText("مبحثی با این عنوان پیدا نشد")).toBeVisible();

  await button("ریاضی").click();
  await expect.element(row("جمع")).toBeInViewport();
  await button("فارسی").click();
  await expect.element(search().first()).toHaveValue("كتاب خواني");
  await button("پاک کردن").click();
  await expect.element(row("کتابخانه")).toBeVisible();
  expect(row("یادآوری").query()).toBeNull();

  // With its last topic the chosen chapter goes, too.
  await lessonPlanEditService.edit("کتابخانه", { chapterNumber: 1 });
  await expect.element(row("یادآوری")).toBeVisible();
});

test("a topic without a plan leads to the library, until the teacher has written one", async () => {
  await seedClass();
  await seedTopics(3, PERSIAN, [{ topic: "جمله", section: 2, isPlanAvailable: false, source: "index" }]);
  open();
  await expect.element(row("جمله")).toHaveTextContent("بخش ۲ · پیش‌رو · صفحه ۱۰");
  await row("جمله").getByRole("button").click();
  await expect.element(page.getByText("این مبحث در بخش ۲ سال تحصیلی است")).toBeVisible();
  expect(page.getByRole("link").element().getAttribute("href")).toBe("/content-library");
  await button("بستن").click();

  // The list itself doesn't follow this change, since nothing in it looks different enough.
  await lessonPlanEditService.saveDraft("جمله", { ...blankDraft(), topic: "جمله", section: 2 });
  await row("جمله").getByRole("button").click();
  await expect.element(button("ویرایش این مبحث")).toBeVisible();
});

test("nothing promises a plan that nobody has written", async () => {
  await seedClass();
  const place = { source: "index", isPlanAvailable: false, isPlanPublished: false } as const;
  await seedTopics(3, PERSIAN, [{ topic: "جمله", section: 2, ...place }]);
  open();
  await expect.element(row("جمله")).not.toHaveTextContent("بخش ۲");
  await row("جمله").getByRole("button").click();
  await expect.element(page.getByText("برای این مبحث هنوز طرح درسی منتشر نشده")).toBeVisible();
  expect(page.getByRole("link").query()).toBeNull();
});

test("a topic as another device or an old file may bring it can be listed, read and changed", async () => {
  await seedClass();
  const questions = [
    { type: "multiple_choice", question: "چند تا؟", options: null },
    { type: "riddle", question: "کدام؟" },
  ];
  const odd: object = {
    topic: null,
    examSampleQuestions: questions,
    teacherNotes: [{ type: "later", text: "نکته" }],
  };
  await seedTopics(3, PERSIAN, ["جمله"]);
  await db.lessonContent.update("جمله", odd);
  open();
  await row("(بدون عنوان)").getByRole("button").click();
  await button("ویرایش این مبحث").click();
  await button(/^سؤال‌های نمونه‌ی آزمون/).click();
  await expect.element(page.getByText(/سؤال ۲ پاسخ ندارد/).first()).toBeVisible();
});

test("a link opens its topic in the form, whatever grade it is of", async () => {
  await seedClass();
  await seedTopics(5, "subj_g5_2", ["کسر"]);
  open("?content=کسر&edit=1");
  await expect.element(page.getByRole("textbox", { name: "عنوان مبحث" })).toHaveValue("کسر");
});

test("without subjects, a known topic or a classroom the page says what is missing", async () => {
  const { id } = await seedClassroom({ grade: 3 });
  open("?content=گم‌شده");
  await expect.element(page.getByText("برای این کلاس درسی ثبت نشده است")).toBeVisible();
  expect(page.getByRole("dialog").query()).toBeNull();
  await db.classrooms.delete(id);
  await expect.element(page.getByRole("alert")).toHaveTextContent("کلاس یافت نشد");
});
