import { afterEach, expect, test, vi } from "vitest";
import { withRetry } from "./with-retry";

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test.each([
  [0, [0, 0, 0], [500, 1000]],
  [1600, [1600, 1100], [500, 1000]],
  [1400, [1400, 900], [500]],
  [1000, [1000], [500]],
  [400, [400], []],
])(
  "with %i ms for all, the attempts have %j ms and the pauses take %j",
  async (deadlineMs, budgets, pauses) => {
    vi.useFakeTimers({ toFake: ["performance"] });
    vi.spyOn(Math, "random").mockReturnValue(0.5);
    const task = vi.fn((_budget: number) => Promise.reject(new Error("no")));
    const sleep = vi.fn(async (ms: number) => vi.advanceTimersByTime(ms));
    await expect(withRetry(task, () => true, { deadlineMs, sleep })).rejects.toThrow("no");
    expect(task.mock.calls.flat()).toEqual(budgets);
    expect(sleep.mock.calls.flat()).toEqual(pauses);
  },
);
