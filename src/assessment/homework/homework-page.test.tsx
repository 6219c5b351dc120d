import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { Classroom, Homework } from "@/store/core/records";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { replaceProperty, setPageVisible } from "@/testing/fake-browser";
import { render } from "@/testing/render";
import { seedClassroom, seedLessons, seedSubjects } from "@/testing/seed";
import { until } from "@/testing/until";
import { HomeworkPage } from "./homework-page";

freshDatabase();

const TODAY = "2026-11-07";
const PERSIAN = "subj_g5_1";
const MATH = "subj_g5_2";
let classroom: Classroom;

/** A Saturday; tomorrow there are Persian and mathematics. */
beforeEach(async () => {
  fixClock(`${TODAY}T12:00:00+03:30`);
  classroom = await seedClassroom({ grade: 5 });
  await seedSubjects(5);
  await seedLessons(classroom, [
    { dayOfWeek: 2, lessonOrder: 1, subjectId: PERSIAN },
    { dayOfWeek: 2, lessonOrder: 2, subjectId: MATH },
  ]);
});

async function seedHomework(rows: readonly (Partial<Homework> & { title: string })[]) {
  await db.homework.bulkAdd(
    rows.map((row) => ({
      ...createBaseEntity(),
      classroomId: classroom.id,
      subjectId: MATH,
      dateAssigned: TODAY,
      generatedByAI: false,
      assignedStudentIds: [],
      ...row,
    })),
  );
}

const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const words = (text: string | RegExp) => page.getByText(text, { exact: true });

function takeShare() {
  const share = vi.fn(async (_: ShareData) => {});
  replaceProperty(navigator, "share", () => share);
  return share;
}

test("a homework is over the day after it was due, and a single subject has no filter", async () => {
  await seedHomework([
    { title: "امروز", dueDate: TODAY },
    { title: "دیروز", dueDate: "2026-11-06" },
    { title: "بی‌مهلت", subjectId: PERSIAN },
  ]);
  render(<HomeworkPage />);
  await expect.element(words("امروز")).toBeVisible();
  await expect.element(words("بی‌مهلت")).toBeVisible();
  await expect.element(words("دیروز")).not.toBeInTheDocument();
  await button("فارسی").click();
  await expect.element(words("امروز")).not.toBeInTheDocument();
  await page.getByRole("tab", { name: "تمام‌شده ۱" }).click();
  await expect.element(words("موردی یافت نشد")).toBeVisible();

  await db.homework.where("subjectId").equals(PERSIAN).delete();
  await expect.element(words("تحویل: ۱۵ آبان (گذشته)")).toBeVisible();
  await expect.element(button("همه")).not.toBeInTheDocument();
});

test("what she deletes can be taken back for four seconds, and a refusal is told", async () => {
  await seedHomework([{ title: "یک" }, { title: "دو" }, { title: "سه" }]);
  render(<HomeworkPage />);
  await button("حذف تکلیف یک").click();
  await expect.element(button("بازگشت").nth(1)).toHaveFocus();
  await userEvent.keyboard("{Enter}");
  await expect.element(words("یک")).toBeVisible();
  await button("حذف تکلیف دو").click();
  await until(async () => expect(await db.homework.filter((row) => !!row.deletedAt).count()).toBe(1));
  await expect.element(words("تکلیف حذف شد")).not.toBeInTheDocument();
  await expect.element(words("دو")).not.toBeInTheDocument();

  setReadOnlyMode(db.name, true);
  await button("حذف تکلیف سه").click();
  await until(() => expect.element(words("خطا در حذف تکالیف"), { timeout: 6000 }).toBeVisible());
  await button("بازگشت").nth(1).click();
  await expect.element(words("سه")).toBeVisible();
  expect((await db.homework.toArray()).filter((row) => row.deletedAt)).toMatchObject([{ title: "دو" }]);
});

test.each([
  ["puts the phone away", () => setPageVisible(false)],
  ["loads the page anew", () => window.dispatchEvent(new Event("beforeunload"))],
])("what she deletes before she %s is gone, though the application may end there", async (_, leave) => {
  await seedHomework([{ title: "یک" }]);
  render(<HomeworkPage />);
  await button("حذف تکلیف یک").click();
  leave();
  const rest = async () => (await db.homework.toArray()).filter((row) => !row.deletedAt);
  await expect.poll(rest, { timeout: 3500 }).toEqual([]);
});

test("one message holds today's homework for the subjects of the next school day", async () => {
  const share = takeShare();
  await seedHomework([
    { title: "صفحه ۱۲", difficultyLevel: "general", dueDate: "2026-11-08" },
    { title: "مسئله بساز", difficultyLevel: "creative", dueDate: "2026-11-09" },
    { title: "املا", subjectId: PERSIAN },
    { title: "گذشته", dateAssigned: "2026-11-06" },
    { title: "هنر فردا نیست", subjectId: "subj_g5_7" },
    { title: "حذف‌شده" },
  ]);
  render(<HomeworkPage />);
  await button("حذف تکلیف حذف‌شده").click();
  await button("جمع‌بندی و ارسال تکالیف برای روز کاری بعد").click();
  await expect.element(page.getByRole("dialog", { name: "جمع‌بندی تکالیف فردا" })).toBeVisible();
  await button("اشتراک‌گذاری").click();
  expect(share).toHaveBeenCalledWith({
    text: "تکالیف فردا\n\nریاضی:\n- صفحه ۱۲\n- مسئله بساز (خلاقانه)\n\nفارسی:\n- املا",
  });

  const copy = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  share.mockRejectedValueOnce(new DOMException("Share canceled", "AbortError"));
  await button("اشتراک‌گذاری").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("انجام نشد — دوباره تلاش کن");
  expect(copy).not.toHaveBeenCalled();
  share.mockRejectedValueOnce(new DOMException("No", "NotAllowedError"));
  await button("اشتراک‌گذاری").click();
  await expect.element(button("کپی شد")).toBeVisible();
  expect(copy).toHaveBeenCalledOnce();
});

test("a resting finger begins a selection, of which the shown ones are sent", async () => {
  const share = takeShare();
  await seedHomework([
    { title: "صفحه ۱۲", dueDate: "2026-11-08" },
    { title: "املا", subjectId: PERSIAN },
    { title: "کهنه", dueDate: "2026-11-01" },
  ]);
  render(<HomeworkPage />);
  await expect.element(words("املا")).toBeVisible();
  const touch = { bubbles: true, pointerType: "touch", isPrimary: true, pointerId: 1 };
  words("املا").element().dispatchEvent(new PointerEvent("pointerdown", touch));
  await expect.element(words("۱ تکلیف انتخاب شده")).toBeVisible();
  await button("انتخاب همه").click();
  await expect.element(words("۲ تکلیف انتخاب شده")).toBeVisible();
  await button("ریاضی").click();
  await expect.element(words("۲ تکلیف انتخاب شده")).toBeVisible();
  await button("ارسال به شاد").click();
  await button("اشتراک‌گذاری").click();
  expect(share).toHaveBeenCalledWith({
    text: "تکالیف انتخاب‌شده\n\nریاضی:\n- صفحه ۱۲ — تحویل: ۱۷ آبان",
  });
  await button("بستن").click();
  await page.getByRole("tab", { name: "تمام‌شده ۱" }).click();
  await expect.element(button("انصراف")).not.toBeInTheDocument();
});

test("a failed read doesn't look like a class without homework", async () => {
  vi.spyOn(repositories.homework, "getByClassroomId").mockRejectedValue(new Error("closed"));
  render(<HomeworkPage />);
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در بارگذاری تکالیف");
  await expect.element(words("هنوز تکلیفی ثبت نشده")).not.toBeInTheDocument();
});
