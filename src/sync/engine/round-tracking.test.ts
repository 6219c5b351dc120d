import { expect, test } from "vitest";
import { isSyncPaused, trackRound, waitForRound, withSyncPaused } from "./round-tracking";

/** Something that runs until the test ends it. */
function pending() {
  let end = () => {};
  let fail = (_: Error) => {};
  const promise = new Promise<void>((resolve, reject) => {
    end = resolve;
    fail = reject;
  });
  return { promise, end, fail };
}

test("a task that replaces the data waits for the running round, and keeps others away until it ends", async () => {
  const steps: string[] = [];
  const round = pending();
  trackRound("phone", round.promise);
  const task = withSyncPaused(async () => {
    steps.push("task");
    expect(isSyncPaused()).toBe(true);
    throw new Error("full disk");
  });
  expect(isSyncPaused()).toBe(true);
  steps.push("round");
  round.fail(new Error("the round failed"));
  await expect(task).rejects.toThrow("full disk");
  expect(steps).toEqual(["round", "task"]);
  expect(isSyncPaused()).toBe(false);

  await waitForRound("phone");
  trackRound("phone");
  await waitForRound("phone");
});

test("rounds stay away until the last of several tasks has ended", async () => {
  const [first, second] = [pending(), pending()];
  const tasks = [withSyncPaused(() => first.promise), withSyncPaused(() => second.promise)];
  first.end();
  await tasks[0];
  expect(isSyncPaused()).toBe(true);
  second.end();
  await tasks[1];
  expect(isSyncPaused()).toBe(false);
});
