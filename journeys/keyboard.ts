import type { Locator, Page } from "@playwright/test";
import { expect } from "./journey";

/** As a teacher without a mouse finds it, one press after the other. */
export async function tabTo(page: Page, goal: Locator) {
  await expect(goal).toBeVisible();
  const press = async () => {
    await page.keyboard.press("Tab");
    return goal.evaluate((element) => element === document.activeElement);
  };
  await expect.poll(press, { intervals: [0] }).toBe(true);
}
