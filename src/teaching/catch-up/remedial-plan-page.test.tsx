import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { teachingService } from "@/lessons/teaching-service";
import { switchActiveClassroom } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import type { Classroom } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { seedClassroom, seedSubjects } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { until } from "@/testing/until";
import { RemedialPlanPage } from "./remedial-plan-page";

freshDatabase();

const MATH = "subj_g5_2";
let server: ReturnType<typeof installServer>;
let classroom: Classroom;

/** In Azar the topics of Mehr and Aban should be taught. No lesson is left, for there is no timetable. */
beforeEach(async () => {
  localStorage.clear();
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  fixClock("2026-12-05T08:00:00+03:30");
  server = installServer();
  classroom = await seedClassroom({ grade: 5 });
  await seedSubjects(5);
  await seedTopics(5, MATH, ["یک", "دو", "سه", "چهار"]);
  await teachingService.recordLesson({
    classroomId: classroom.id,
    subjectId: MATH,
    lessonContentIds: ["یک"],
  });
});

const button = (name: string) => page.getByRole("button", { name, exact: true });
const text = (words: string | RegExp) => page.getByText(words, { exact: true });
const asked = () => server.bodiesOf("POST /ai/generate").length;
const suggest = (...pairs: [string, string][]) =>
  server.answer("POST /ai/generate", () => ({
    text: JSON.stringify(
      pairs.map(([topicAId, topicBId]) => ({
        topicAId,
        topicBId,
        rationale: "به هم نزدیک‌اند",
        mergedPlan: {
          topic: "جمع",
          specificObjectives: ["هدف"],
          teachingSteps: [{ title: "گام", description: "روی تخته بنویس" }],
        },
      })),
    ),
  }));
const show = () => render(<RemedialPlanPage />);

test("a pair is suggested once a day, confirmed for the lesson page, and cancelled", async () => {
  suggest(["دو", "سه"]);
  const { rerender } = show();
  await expect.element(text("۱ از ۴ مبحث — عقبی ۳")).toBeVisible();
  await expect.element(text(/امروز ۲۰ درخواست دیگر داری/)).toBeVisible();
  await button("پیشنهاد ادغام بگیر").click();
  await expect.element(text("فصل ۱: دو + سه")).toBeVisible();
  await button("مشاهده طرح درس ادغام‌شده").click();
  await expect.element(text("روی تخته بنویس")).toBeVisible();

  await button("تأیید پیشنهاد — اضافه به برنامه تدریس").click();
  await expect.element(text("تأیید شده — در کارت تدریس امروز نمایش داده می‌شود")).toBeVisible();
  await expect.element(text("دو + سه")).toBeVisible();
  expect(await repositories.mergedSession.getActiveByPrimaryContent(classroom.id, "دو")).not.toBeNull();
  await button("لغو").click();
  await expect.element(button("تأیید پیشنهاد — اضافه به برنامه تدریس")).toBeVisible();

  rerender(null);
  rerender(<RemedialPlanPage />);
  await expect.element(text("فصل ۱: دو + سه")).toBeVisible();
  expect(asked()).toBe(1);
  await teachingService.recordLesson({
    classroomId: classroom.id,
    subjectId: MATH,
    lessonContentIds: ["دو"],
  });
  await expect.element(button("پیشنهاد ادغام بگیر")).toBeVisible();
});

test("once a topic of a confirmed pair was taught alone, the other one can be paired anew", async () => {
  suggest(["دو", "سه"], ["دو", "چهار"]);
  const { rerender } = show();
  const confirm = button("تأیید پیشنهاد — اضافه به برنامه تدریس");
  await button("پیشنهاد ادغام بگیر").click();
  await confirm.first().click();
  await expect.element(text("دو + سه")).toBeVisible();
  await expect.element(confirm).not.toBeInTheDocument();

  // As on another device, while the page is open here.
  await teachingService.recordLesson({
    classroomId: classroom.id,
    subjectId: MATH,
    lessonContentIds: ["سه"],
  });
  await expect.element(text("فصل ۱: دو + سه")).not.toBeInTheDocument();
  await expect.element(confirm).toBeVisible();

  rerender(null);
  rerender(<RemedialPlanPage />);
  await expect.element(text("فصل ۱: دو + چهار")).toBeVisible();
  await expect.element(confirm).toBeVisible();
});

test("a classroom of the same grade has suggestions of its own", async () => {
  const twin = await seedClassroom({ name: "پنجم ب", grade: 5 });
  await teachingService.recordLesson({ classroomId: twin.id, subjectId: MATH, lessonContentIds: ["دو"] });
  suggest();
  const { rerender } = show();
  await button("پیشنهاد ادغام بگیر").click();
  await expect.element(text(/^پیشنهاد ادغام منطقی‌ای پیدا نشد/)).toBeVisible();
  rerender(null);
  await switchActiveClassroom(classroom.id);
  rerender(<RemedialPlanPage />);
  await expect.element(button("پیشنهاد ادغام بگیر")).toBeVisible();
});

test("a topic whose objectives were lost in a revert can be part of a pair", async () => {
  await db.lessonContent.update("دو", { sessionObjectives: JSON.parse("null") });
  suggest(["دو", "سه"]);
  show();
  await button("پیشنهاد ادغام بگیر").click();
  await expect.element(text("فصل ۱: دو + سه")).toBeVisible();
});

test("a failure says why, and the next try counts the calls anew", async () => {
  server.refuse("POST /ai/generate", 503, { code: "no_provider_configured" });
  show();
  await button("پیشنهاد ادغام بگیر").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent(/^سرویس هوش مصنوعی موقتاً/);
  suggest(["سه", "چهار"]);
  await button("تلاش مجدد").click();
  await expect.element(text("فصل ۱: سه + چهار")).toBeVisible();
  await until(() => expect(localStorage.getItem("ai_daily_calls_count")).toBe("1"));
});

test("without a subject behind the plan it says so", async () => {
  await teachingService.recordLesson({
    classroomId: classroom.id,
    subjectId: MATH,
    lessonContentIds: ["دو", "سه", "چهار"],
  });
  show();
  await expect.element(text("هیچ درسی عقب نیست")).toBeVisible();
});

test.each([
  { grade: 10, notice: "برای این پایه هنوز محتوایی نیست" },
  { grade: 3, notice: "سرفصل‌های این پایه هنوز به گوشی نرسیده" },
])("a class of grade $grade without a syllabus isn't said to be on time", async ({ grade, notice }) => {
  server.disconnect();
  await switchActiveClassroom((await seedClassroom({ grade })).id);
  show();
  await expect.element(text(notice)).toBeVisible();
  await expect.element(text("هیچ درسی عقب نیست")).not.toBeInTheDocument();
});

test("once the syllabus has come, a class can be on time", async () => {
  server.disconnect();
  await switchActiveClassroom((await seedClassroom({ grade: 3 })).id);
  show();
  await expect.element(button("دریافت سرفصل‌ها")).toBeVisible();
  await seedTopics(3, "subj_g3_2", ["جمع"]);
  await expect.element(text("هیچ درسی عقب نیست")).toBeVisible();
});
