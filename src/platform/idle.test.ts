import { expect, onTestFinished, test } from "vitest";
import { createIdleQueue, teacherPauses } from "./idle";

test("work takes turns, and a failure holds back nobody", async () => {
  const inTurn = createIdleQueue();
  const steps: string[] = [];
  const long = inTurn(async () => {
    steps.push("long begins");
    await new Promise((resolve) => setTimeout(resolve, 20));
    steps.push("long ends");
  });
  const failing = inTurn(() => {
    steps.push("failing");
    throw new Error("full");
  });
  const last = inTurn(() => steps.push("last"));
  await long;
  await expect(failing).rejects.toThrow("full");
  await last;
  expect(steps).toEqual(["long begins", "long ends", "failing", "last"]);
});

test("long work waits until the taps have come to rest", async () => {
  dispatchEvent(new PointerEvent("pointerdown"));
  setTimeout(() => dispatchEvent(new PointerEvent("pointerdown")), 100);
  const start = performance.now();
  await teacherPauses();
  expect(performance.now() - start).toBeGreaterThan(590);
});

test("a browser without idle callbacks doesn't keep work waiting for seconds", async () => {
  const { requestIdleCallback } = window;
  Reflect.deleteProperty(window, "requestIdleCallback");
  onTestFinished(() => void Object.assign(window, { requestIdleCallback }));
  const inTurn = createIdleQueue();
  const start = performance.now();
  await Promise.all([1, 2, 3, 4, 5].map((work) => inTurn(() => work)));
  expect(performance.now() - start).toBeLessThan(3000);
});
