import type { BrowserContext } from "playwright";
import { openSlowed, stopwatch } from "./stopwatch";

export interface LessonBankTimes {
  list: number;
  subject: number;
  search: number;
  nextTopic: number;
  letter: number;
}

/**
 * In the class with a full year of everything, in milliseconds: from the way there to the first subject's topics, to
 * another subject, to a letter in its search field, to the next topic's plan, and to a letter in its form.
 */
export async function timeInLessonBank(browser: BrowserContext, origin: string): Promise<LessonBankTimes> {
  const page = await openSlowed(browser, `${origin}/home`);
  await page.getByRole("button", { name: "تعویض کلاس" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "کلاس 11" }).click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  const open = () =>
    page.evaluate(() => {
      window.dispatchEvent(new PointerEvent("pointerdown"));
      history.pushState(null, "", "/lesson-bank");
    });
  const list = await stopwatch(page, {
    act: open,
    until: "[data-strip-pane] li",
    undo: () => page.getByRole("link", { name: "خانه", exact: true }).click(),
  });

  await open();
  const chip = (number: number) => page.locator(`[data-strip-chip="subj_g3_${number}"]`);
  const subject = await stopwatch(page, {
    act: () => chip(2).click(),
    until: '[data-strip-chip="subj_g3_2"][aria-pressed="true"]',
    undo: () => chip(1).click(),
  });
  const pane = page.locator('[data-strip-pane="subj_g3_1"]');
  await pane.getByRole("textbox").focus();
  const search = await stopwatch(page, {
    act: () => page.keyboard.press("a"),
    until: '[aria-label="پاک کردن"]',
    undo: () => page.keyboard.press("Backspace"),
  });

  await pane.getByRole("button", { name: "موضوع ۱ ", exact: false }).first().click();
  const sheet = page.getByRole("dialog");
  await sheet.getByRole("button", { name: "گام‌های تدریس" }).click();
  const nextTopic = await stopwatch(page, {
    act: () => sheet.getByRole("button", { name: "مبحث بعدی" }).click(),
    until: '[role="dialog"][aria-label="موضوع 2"]',
    undo: () => sheet.getByRole("button", { name: "مبحث قبلی" }).click(),
  });
  await sheet.getByRole("button", { name: "ویرایش این مبحث" }).click();
  await sheet.getByRole("textbox", { name: "عنوان مبحث" }).fill("a");
  const letter = await stopwatch(page, {
    act: () => page.keyboard.press("Backspace"),
    until: "footer [role=status]:not(:empty)",
    undo: () => page.keyboard.press("a"),
  });
  await page.close();
  return { list, subject, search, nextTopic, letter };
}
