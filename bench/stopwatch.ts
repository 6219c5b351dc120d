import type { BrowserContext, Page } from "playwright";
import { median } from "./median";

const ROUNDS = 7;

/** Opens an address on a processor four times slower than this one, about that of a cheap phone. Its page lasts until the bench ends. */
export async function openSlowed(browser: BrowserContext, url: string): Promise<Page> {
  const page = await browser.newPage();
  const devtools = await browser.newCDPSession(page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  await page.goto(url);
  return page;
}

/** Lets the clock of this page's next documents run from another moment. */
export async function startClockAt(page: Page, moment: number): Promise<void> {
  await page.addInitScript((wanted) => {
    const realNow = Date.now;
    const shift = wanted - realNow();
    Date.now = () => realNow() + shift;
  }, moment);
}

interface Step {
  /** What the teacher does: one tap or key press. */
  act: () => Promise<unknown>;
  /** A selector of what she waits for. It must not match before. */
  until: string;
  /** Brings the page back to where the next round can start. */
  undo: () => Promise<unknown>;
}

/** The median time, in milliseconds, from a tap or key press to the first picture that shows its result, taken inside the page. */
export async function stopwatch(page: Page, { act, until, undo }: Step): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const time = await page.evaluateHandle(watch, until);
    await act();
    times.push(await time.evaluate(({ measured }) => measured));
    await undo();
    await page.locator(until).first().waitFor({ state: "hidden" });
  }
  return median(times);
}

/** Runs in the page. The handle wraps the promise, which would be waited for otherwise. */
function watch(selector: string): { measured: Promise<number> } {
  const isShown = () =>
    document.querySelector(selector)?.checkVisibility({ visibilityProperty: true, opacityProperty: true });
  if (isShown()) throw new Error(`"${selector}" is already there.`);
  const measured = new Promise<number>((resolve) => {
    const events = ["pointerdown", "keydown"] as const;
    const begin = (event: Event) => {
      for (const type of events) window.removeEventListener(type, begin, true);
      const look = () => {
        if (!isShown()) requestAnimationFrame(look);
        // The frame that holds it is drawn right after this callback.
        else
          scheduler.postTask(() => resolve(performance.now() - event.timeStamp), {
            priority: "user-blocking",
          });
      };
      requestAnimationFrame(look);
    };
    for (const type of events) window.addEventListener(type, begin, true);
  });
  return { measured };
}
