import { expect, test, vi } from "vitest";
import { setPageVisible } from "@/testing/fake-browser";
import { isPageVisible, onPageHidden, onPageVisible, onWindowFocus } from "./visibility";

test("tells of the page coming into view and of its leaving, until the removal", () => {
  const [shown, hidden] = [vi.fn(), vi.fn()];
  const stops = [onPageVisible(shown), onPageHidden(hidden)];
  setPageVisible(false);
  expect([isPageVisible(), shown.mock.calls.length, hidden.mock.calls.length]).toEqual([false, 0, 1]);
  setPageVisible(true);
  for (const stop of stops) stop();
  setPageVisible(false);
  setPageVisible(true);
  expect([shown.mock.calls.length, hidden.mock.calls.length]).toEqual([1, 1]);
});

test("tells of the window's focus until the removal", () => {
  const focused = vi.fn();
  const stop = onWindowFocus(focused);
  window.dispatchEvent(new Event("focus"));
  stop();
  window.dispatchEvent(new Event("focus"));
  expect(focused).toHaveBeenCalledOnce();
});
