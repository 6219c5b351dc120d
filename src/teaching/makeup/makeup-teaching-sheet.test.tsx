import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { teachingService } from "@/lessons/teaching-service";
import { db } from "@/store/core/db";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedClassroom, seedSubjects } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { MakeupTeachingSheet } from "./makeup-teaching-sheet";

freshDatabase();

const MATH = "subj_g5_2";
const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const row = (topic: string) => page.getByRole("listitem").filter({ hasText: topic });
const tick = (topic: string) => row(topic).getByRole("checkbox");

let classroomId = "";
const records = () => repositories.lessonRecord.getTaught(classroomId);

/** Mathematics with chapter 1, of which "شمارش" is taught, and chapter 2. */
beforeEach(async () => {
  fixClock("2026-11-09T08:00:00+03:30");
  classroomId = (await seedClassroom({ grade: 5 })).id;
  await seedSubjects(5);
  await seedTopics(5, MATH, ["شمارش", "جمع", "تفریق", { topic: "ضرب", chapterNumber: 2 }]);
  await teachingService.recordLesson({
    classroomId,
    subjectId: MATH,
    lessonContentIds: ["شمارش", "ضرب"],
    date: "2026-11-01",
  });
});

async function openChapter() {
  render(<MakeupTeachingSheet open classroomId={classroomId} onClose={() => {}} />);
  await button("ریاضی").click();
  await button("فصل ۱").click();
}

test("topics of an earlier day are stored as one record of that day", async () => {
  await openChapter();
  await expect.element(button("حداقل یک مبحث را انتخاب کن")).toBeDisabled();
  await button("انتخاب همه").click();
  await expect.element(button("ثبت ۲ مبحث")).toBeEnabled();
  await button("لغو انتخاب همه").click();
  await tick("تفریق").click();
  await tick("جمع").click();
  await button(/تاریخ این جلسه/).click();
  await page.getByRole("group").getByRole("button", { name: "۱۲", exact: true }).click();
  await button("ثبت ۲ مبحث").click();
  await expect.element(row("جمع").getByRole("checkbox")).not.toBeInTheDocument();
  expect(await records()).toContainEqual(
    expect.objectContaining({ date: "2026-11-03", lessonContentIds: ["تفریق", "جمع"] }),
  );
});

test("the day of the session stays while she goes on to its other chapter", async () => {
  await openChapter();
  await button(/تاریخ این جلسه/).click();
  await page.getByRole("group").getByRole("button", { name: "۱۲", exact: true }).click();
  await button("تغییر فصل").click();
  await button("فصل ۲").click();
  await row("ضرب").getByRole("button", { name: "لغو" }).click();
  await tick("ضرب").click();
  await button("ثبت ۱ مبحث").click();
  await expect.element(tick("ضرب")).not.toBeInTheDocument();
  expect(await records()).toContainEqual(
    expect.objectContaining({ date: "2026-11-03", lessonContentIds: ["ضرب"] }),
  );
});

test("without a date nothing is stored", async () => {
  await openChapter();
  await tick("جمع").click();
  await button("پاک کردن تاریخ").click();
  await expect.element(button("ثبت ۱ مبحث")).toBeDisabled();
});

test("single topics are put off, taken back into the plan and given back", async () => {
  await openChapter();
  await row("جمع").getByRole("button").click();
  await expect.element(row("جمع")).toHaveTextContent("در انتظار تدریس");
  await row("جمع").getByRole("button", { name: "لغو تعویق" }).click();
  await expect.element(row("جمع").getByRole("button", { name: "رد کن" })).toBeVisible();
  await row("شمارش").getByRole("button", { name: "لغو" }).click();
  await expect.element(tick("شمارش")).toBeVisible();
  expect((await records()).map((record) => record.lessonContentIds)).toEqual([["ضرب"]]);
});

test("a topic is put off while another one is still being stored", async () => {
  await openChapter();
  const held = vi.spyOn(teachingService, "skipTopic").mockReturnValueOnce(new Promise(() => {}));
  await row("جمع").getByRole("button", { name: "رد کن" }).click();
  await row("تفریق").getByRole("button", { name: "رد کن" }).click();
  await expect.element(row("تفریق")).toHaveTextContent("در انتظار تدریس");
  held.mockRestore();
});

test("the history names what it knows, and a refused deletion says so", async () => {
  await openChapter();
  await button("تغییر فصل").click();
  await expect.element(row("شمارش")).toHaveTextContent("۱۰ آبان");
  setReadOnlyMode(db.name, true);
  await button("حذف رکورد").click();
  await expect.element(page.getByRole("alert")).toBeVisible();
  setReadOnlyMode(db.name, false);
  await button("حذف رکورد").click();
  await expect.element(page.getByText("تاریخچه تدریس")).not.toBeInTheDocument();
});

test("a subject without topics says so, and each opening begins with the subjects", async () => {
  const sheet = (open: boolean) => (
    <MakeupTeachingSheet open={open} classroomId={classroomId} onClose={() => {}} />
  );
  const { rerender } = render(sheet(true));
  await button("فارسی").click();
  await expect.element(page.getByText("برای این درس هنوز طرح درسی ثبت نشده")).toBeVisible();
  rerender(sheet(false));
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  rerender(sheet(true));
  await expect.element(button("ریاضی")).toBeVisible();
});
