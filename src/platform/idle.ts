const LONGEST_WAIT_MS = 3000;

/**
 * Ends once the page has loaded and has nothing better to do, at most three seconds later. For work that must not slow
 * the first screen. Safari has no idle callbacks and waits for `otherwise`: long waits add up, and a phone that is put
 * away meanwhile would never synchronise.
 */
export async function pageIsIdle(otherwise = 50): Promise<void> {
  if (document.readyState !== "complete") {
    await new Promise<unknown>((resolve) => window.addEventListener("load", resolve, { once: true }));
  }
  await new Promise<unknown>((resolve) => {
    if ("requestIdleCallback" in window) window.requestIdleCallback(resolve, { timeout: LONGEST_WAIT_MS });
    else setTimeout(resolve, otherwise);
  });
}

const PAUSE_MS = 500;

let lastTouch = Number.NEGATIVE_INFINITY;
for (const type of ["pointerdown", "keydown"]) {
  addEventListener(type, () => (lastTouch = performance.now()), { capture: true, passive: true });
}

/**
 * Ends in a pause between the teacher's taps, at most three seconds later. A page counts as idle also while it waits
 * for the database, so the steps of long work there would come between a tap and its result.
 */
export async function teacherPauses(): Promise<void> {
  const latest = performance.now() + LONGEST_WAIT_MS;
  const rest = () => Math.min(lastTouch + PAUSE_MS, latest) - performance.now();
  while (rest() > 0) await new Promise((resolve) => setTimeout(resolve, rest()));
  await pageIsIdle();
}

/**
 * Lets work that can wait take turns: each begins once the work before it has ended and the page is idle again.
 * Work that fails holds back nobody.
 */
export function createIdleQueue() {
  let last: Promise<unknown> = Promise.resolve();
  return <Result>(work: () => Result | Promise<Result>): Promise<Result> => {
    const result = last.then(() => pageIsIdle()).then(work);
    last = result.catch(() => undefined);
    return result;
  };
}

/** The one queue of all that reads many rows without being asked, such as the daily checks, synchronisation and backups. */
export const whenIdle = createIdleQueue();

/** The queue of all scripts that come before they are wanted: a sheet's script doesn't wait for a backup. */
export const fetchInTurn = createIdleQueue();
