import { expect, test, vi } from "vitest";
import { inTurn } from "./one-download";

function heldTask() {
  let end = () => {};
  const held = new Promise<void>((resolve) => {
    end = resolve;
  });
  return { task: vi.fn(() => held), end: () => end() };
}

test("a file has one download at a time, and what waits isn't held up by a failure", async () => {
  const first = heldTask();
  const order: string[] = [];
  const running = [
    inTurn("film", async () => {
      await first.task();
      order.push("first");
      throw new Error("lost");
    }).catch(() => order.push("failure")),
    inTurn("film", async () => order.push("second")),
    inTurn("film", async () => order.push("third")),
  ];
  await inTurn("another", async () => order.push("another"));
  first.end();
  await Promise.all(running);
  expect(order).toEqual(["another", "first", "failure", "second", "third"]);
});

test("who has waited long enough starts beside a download that hangs, and the next one waits for it", async () => {
  const hanging = heldTask();
  const second = heldTask();
  const third = vi.fn(async () => {});
  const hung = inTurn("picture", hanging.task);
  const patient = inTurn("picture", second.task, 10);
  await expect.poll(() => second.task).toHaveBeenCalled();
  hanging.end();
  await hung;
  const last = inTurn("picture", third);
  await Promise.resolve();
  expect(third).not.toHaveBeenCalled();
  second.end();
  await Promise.all([patient, last]);
  expect(third).toHaveBeenCalled();
});
