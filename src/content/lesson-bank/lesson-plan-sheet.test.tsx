import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { draftFromContent } from "@/content/model/lesson-plan-draft";
import { lessonPlanEditService } from "@/content/plan/lesson-plan-edit-service";
import { db } from "@/store/core/db";
import type { LessonContent } from "@/store/core/records";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { setPageVisible } from "@/testing/fake-browser";
import { loadAnew } from "@/testing/load-anew";
import { render } from "@/testing/render";
import { seedTopics } from "@/testing/seed-topics";
import { LessonPlanSheet } from "./lesson-plan-sheet";
import { unsavedPlans } from "./unsaved-plans";

freshDatabase();
// What a test leaves in its form would open the next one's.
beforeEach(() => localStorage.clear());

const MATHS = "subj_g3_2";
const button = (name: string) => page.getByRole("button", { name, exact: true });
const title = () => page.getByRole("textbox", { name: "عنوان مبحث" });
const stored = async () =>
  (await repositories.lessonContent.getByGradeSubject(3, MATHS)).map(({ topic }) => topic);

async function open(
  contentId: string,
  topics: readonly (string | ({ topic: string } & Partial<LessonContent>))[],
) {
  await seedTopics(3, MATHS, topics);
  const onClose = vi.fn();
  render(<LessonPlanSheet open contentId={contentId} color="" onClose={onClose} />);
  await expect.element(button("ویرایش این مبحث")).toBeVisible();
  return onClose;
}

async function rename(name: string) {
  await button("ویرایش این مبحث").click();
  await title().fill(name);
  await button("ذخیره‌ی تغییرات").click();
  await expect.element(button("ویرایش این مبحث")).toBeVisible();
}

test("by keyboard she comes into the first field, and back to the button", async () => {
  await open("جمع", ["جمع"]);
  button("ویرایش این مبحث").element().focus();
  await userEvent.keyboard("{Enter}");
  await expect.element(title()).toHaveFocus();
  button("انصراف").element().focus();
  await userEvent.keyboard("{Enter}");
  await expect.element(button("ویرایش این مبحث")).toHaveFocus();
});

test("every save can be taken back and done again, and the official text returns", async () => {
  await open("جمع", ["جمع", "تفریق"]);
  await expect.element(button("بازگشت به نسخه‌ی اصلی")).toBeDisabled();
  await rename("جمع ۲");
  await rename("جمع ۳");
  await button("واگرد").click();
  await expect.poll(stored).toEqual(["جمع ۲", "تفریق"]);
  await expect.element(button("بازگردانی")).toBeEnabled();
  await button("واگرد").click();
  await expect.poll(stored).toEqual(["جمع", "تفریق"]);
  await expect.element(button("واگرد")).toBeDisabled();
  await button("بازگردانی").click();
  await expect.element(button("واگرد")).toBeEnabled();
  expect(await stored()).toEqual(["جمع ۲", "تفریق"]);

  await button("مبحث بعدی").click();
  await button("مبحث قبلی").click();
  await expect.element(button("واگرد")).toBeDisabled();
  await button("بازگشت به نسخه‌ی اصلی").click();
  await button("برگرد به نسخه‌ی اصلی").click();
  await expect.poll(stored).toEqual(["جمع", "تفریق"]);
  await expect.element(button("بازگشت به نسخه‌ی اصلی")).toBeDisabled();
});

test("what is written is never left without a question", async () => {
  const onClose = await open("جمع", ["جمع", "تفریق"]);
  await button("ویرایش این مبحث").click();
  await title().fill("جمع من");
  await button("مبحث بعدی").click();
  await page
    .getByRole("dialog", { name: "تغییرات ذخیره نشده" })
    .getByRole("button", { name: "بستن" })
    .click();
  await expect.element(title()).toHaveValue("جمع من");

  await button("رفتن به تفریق").click();
  await button("ذخیره و برو").click();
  await expect.element(page.getByText("مبحث ۲ از ۲")).toBeVisible();
  expect(await stored()).toEqual(["جمع من", "تفریق"]);

  await button("ویرایش این مبحث").click();
  await title().fill("");
  await button("بستن ویرایشگر").click();
  await button("ذخیره و بستن").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("عنوان مبحث خالی است");
  expect(onClose).not.toHaveBeenCalled();
  await userEvent.keyboard("{Escape}");
  await button("رد کردن تغییرات").click();
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
  expect(await stored()).toEqual(["جمع من", "تفریق"]);
});

test("a plan that was being written when the phone ended the page is there again", async () => {
  await seedTopics(3, MATHS, ["جمع", "تفریق"]);
  const sheet = (key: string) => (
    <LessonPlanSheet key={key} open contentId="جمع" color="" onClose={vi.fn()} />
  );
  const { rerender } = render(sheet("first"));
  await button("ویرایش این مبحث").click();
  await title().fill("جمع من");
  setPageVisible(false);
  rerender(null);
  setPageVisible(true);

  rerender(sheet("second"));
  await expect.element(title()).toHaveValue("جمع من");
  // She comes back to a page that has survived, and changes her mind.
  setPageVisible(false);
  setPageVisible(true);
  await button("انصراف").click();
  rerender(sheet("third"));
  await expect.element(button("ویرایش این مبحث")).toBeVisible();
  await button("ویرایش این مبحث").click();
  await expect.element(title()).toHaveValue("جمع");
});

test("a plan that was being written returns after the browser's back button", async () => {
  await seedTopics(3, MATHS, ["جمع"]);
  const sheet = (key: string) => (
    <LessonPlanSheet key={key} open contentId="جمع" color="" onClose={vi.fn()} />
  );
  const { rerender } = render(sheet("first"));
  await button("ویرایش این مبحث").click();
  await title().fill("جمع من");
  rerender(null);
  rerender(sheet("second"));
  await expect.element(title()).toHaveValue("جمع من");
});

test("a plan that is being written outlives a page that ends without a sign", async () => {
  const [topic] = await seedTopics(3, MATHS, ["جمع"]);
  if (!topic) throw new Error("There is no topic.");
  render(<LessonPlanSheet open contentId="جمع" color="" onClose={vi.fn()} />);
  await button("ویرایش این مبحث").click();
  await title().fill("جمع من");
  await expect.poll(() => unsavedPlans.take(topic)?.topic).toBe("جمع من");
});

const WRITTEN_AT = "2026-11-08T08:00:00.000Z";
test.each([
  ["a newer official plan", { source: "package", updatedAt: "2026-11-09T08:00:00.000Z" }, "جمع من"],
  [
    "what she had saved elsewhere before",
    { source: "local", updatedAt: "2026-11-07T08:00:00.000Z" },
    "جمع من",
  ],
  [
    "what she has saved elsewhere since",
    { source: "local", updatedAt: "2026-11-09T08:00:00.000Z" },
    "جمع آنجا",
  ],
] as const)("what she was writing meets %s", async (_, fields, kept) => {
  fixClock(WRITTEN_AT);
  const [began] = await seedTopics(3, MATHS, ["جمع"]);
  if (!began) throw new Error("There is no topic.");
  const draft = { ...draftFromContent(began), topic: "جمع من", prerequisite: "شمارش" };
  unsavedPlans.keep(began, draft);
  // The page ends long after the last letter, and so does the next one.
  fixClock("2026-11-10T08:00:00.000Z");
  unsavedPlans.keep(began, draft);
  unsavedPlans.keep(began, unsavedPlans.take(began) ?? draft);
  const stored = { ...began, ...fields, topic: "جمع آنجا", teachingMethod: "با چینه" };
  expect(unsavedPlans.take(stored)).toMatchObject({
    topic: kept,
    prerequisite: "شمارش",
    teachingMethod: "با چینه",
  });
});

test("when she gives up a plan, what another tab has kept of the same one stays", async () => {
  await open("جمع", ["جمع"]);
  await button("ویرایش این مبحث").click();
  await title().fill("جمع اینجا");
  setPageVisible(false);
  const topic = await repositories.lessonContent.getById("جمع");
  if (!topic) throw new Error("There is no topic.");
  const path = "content/lesson-bank/unsaved-plans.ts";
  const otherTab = await loadAnew<typeof import("./unsaved-plans")>(path);
  otherTab.unsavedPlans.keep(topic, { ...draftFromContent(topic), topic: "جمع آنجا" });
  setPageVisible(true);
  await button("انصراف").click();
  expect(unsavedPlans.take(topic)?.topic).toBe("جمع آنجا");
  expect(unsavedPlans.take(topic)).toBeUndefined();
});

test("a save and its undo leave what another device has changed meanwhile", async () => {
  await open("جمع", [{ topic: "جمع", teachingMethod: "گفت‌وگو" }]);
  const plan = async () => {
    const topic = await db.lessonContent.get("جمع");
    return [topic?.topic, topic?.teachingMethod];
  };
  await button("ویرایش این مبحث").click();
  await title().fill("جمع من");
  await db.lessonContent.update("جمع", { teachingMethod: "با چینه" });
  await button("ذخیره‌ی تغییرات").click();
  await expect.poll(plan).toEqual(["جمع من", "با چینه"]);
  await button("واگرد").click();
  await expect.poll(plan).toEqual(["جمع", "با چینه"]);
});

test("a refused save keeps the form and what was written", async () => {
  await open("جمع", ["جمع"]);
  await button("ویرایش این مبحث").click();
  await title().fill("جمع من");
  setReadOnlyMode(db.name, true);
  await button("ذخیره‌ی تغییرات").click();
  await expect.element(page.getByRole("alert")).toBeVisible();
  await expect.element(title()).toHaveValue("جمع من");
  setReadOnlyMode(db.name, false);
  await button("ذخیره‌ی تغییرات").click();
  await expect.poll(stored).toEqual(["جمع من"]);
});

test("a topic of her own is added once, moved and deleted; an official one stays", async () => {
  await open("جمع", ["جمع", "تفریق"]);
  const refusal = page.getByRole("button", { name: /^این مبحث از محتوای رسمی آمده/ });
  await expect.element(refusal).toBeDisabled();
  const add = button("افزودن مبحث تازه بعد از این").element() as HTMLElement;
  add.click();
  add.click();
  await expect.element(title()).toHaveValue("مبحث تازه");
  expect(await stored()).toEqual(["جمع", "مبحث تازه", "تفریق"]);

  await button("انصراف").click();
  await button("جابه‌جایی مبحث به جایگاه بعدی").click();
  await expect.poll(stored).toEqual(["جمع", "تفریق", "مبحث تازه"]);
  await expect.element(button("جابه‌جایی مبحث به جایگاه بعدی")).toBeDisabled();
  await button("حذف این مبحث").click();
  await expect.element(page.getByText(/^مبحث «مبحث تازه» حذف شود؟/)).toBeVisible();
  await button("حذف کن").click();
  await expect.poll(stored).toEqual(["جمع", "تفریق"]);
  await expect.element(page.getByText("مبحث ۲ از ۲")).toBeVisible();
});

test("a move keeps the order that another device has stored meanwhile", async () => {
  await open("جمع", ["جمع", "تفریق", "ضرب"]);
  await lessonPlanEditService.reorderSessions(["ضرب", "جمع", "تفریق"]);
  await button("جابه‌جایی مبحث به جایگاه بعدی").click();
  await expect.poll(stored).toEqual(["ضرب", "تفریق", "جمع"]);
});

test("the list of topics leads to any of them", async () => {
  await open("جمع", [
    { topic: "یادآوری", chapterNumber: 0 },
    { topic: "جمع", editsByTeacher: true },
    { topic: "تفریق", chapterNumber: 2 },
  ]);
  await page.getByRole("button", { name: /^جمع فصل ۱ · صفحه ۱۴ · ویرایش‌شده/ }).click();
  const list = page.getByRole("dialog", { name: "مباحث این درس" });
  await expect.element(list.getByText("پیش از فصل ۱ · ۱ مبحث")).toBeVisible();
  await list.getByRole("textbox").fill("تف");
  await expect.element(list.getByText("۱ از ۳ مبحث")).toBeVisible();
  await list.getByRole("button", { name: "تفریق" }).click();
  await expect.element(page.getByText("مبحث ۳ از ۳")).toBeVisible();
});

test("a topic that is gone says so, and the sheet can be closed", async () => {
  await db.lessonContent.clear();
  const onClose = vi.fn();
  render(<LessonPlanSheet open contentId="گم‌شده" color="" onClose={onClose} />);
  await expect.element(page.getByText("مبحث یافت نشد")).toBeVisible();
  await button("بستن ویرایشگر").click();
  expect(onClose).toHaveBeenCalledOnce();
});
