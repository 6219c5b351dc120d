import type { BrowserContext, Page } from "playwright";
import { goTo, openFullClass } from "./full-class";
import { median } from "./median";
import { stopwatch } from "./stopwatch";

const ROUNDS = 7;
const TOPIC = '[id^="teaching-card-"] h3';

/** In the class with a full year of everything, in milliseconds: from the way there to the lessons of the day, and from a recorded lesson to the next topic. */
export async function timeToTeach(
  browser: BrowserContext,
  origin: string,
): Promise<{ lessons: number; nextTopic: number }> {
  const page = await openFullClass(browser, origin);
  const lessons = await stopwatch(page, {
    act: () => goTo(page, "/lesson-today"),
    until: TOPIC,
    undo: () => page.getByRole("link", { name: "خانه", exact: true }).click(),
  });

  await page.evaluate(() => history.pushState(null, "", "/lesson-today"));
  await page.locator(TOPIC).first().waitFor();
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) times.push(await timeToNextTopic(page));
  await page.close();
  return { lessons, nextTopic: median(times) };
}

async function timeToNextTopic(page: Page): Promise<number> {
  const time = await page.evaluateHandle((selector) => {
    const topic = () => document.querySelector(selector)?.textContent;
    const before = topic();
    const measured = new Promise<number>((resolve) => {
      const begin = ({ timeStamp }: Event) => {
        const look = () => {
          if (topic() === before) requestAnimationFrame(look);
          else
            scheduler.postTask(() => resolve(performance.now() - timeStamp), { priority: "user-blocking" });
        };
        look();
      };
      window.addEventListener("pointerdown", begin, { capture: true, once: true });
    });
    return { measured };
  }, TOPIC);
  await page.getByRole("button", { name: "ثبت تدریس", exact: true }).first().click();
  const measured = await time.evaluate((next) => next.measured);
  // Homework is offered after each lesson.
  await page.getByRole("button", { name: "هیچ‌کدام" }).click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  return measured;
}
