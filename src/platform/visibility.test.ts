import { expect, test, vi } from "vitest";
import { setPageVisible } from "@/testing/fake-browser";
import { isPageVisible, onPageVisible, onWindowFocus } from "./visibility";

test("tells of the page coming into view, not of its leaving, until the removal", () => {
  const shown = vi.fn();
  const stop = onPageVisible(shown);
  setPageVisible(false);
  expect([isPageVisible(), shown.mock.calls.length]).toEqual([false, 0]);
  setPageVisible(true);
  stop();
  setPageVisible(true);
  expect(shown).toHaveBeenCalledOnce();
});

test("tells of the window's focus until the removal", () => {
  const focused = vi.fn();
  const stop = onWindowFocus(focused);
  window.dispatchEvent(new Event("focus"));
  stop();
  window.dispatchEvent(new Event("focus"));
  expect(focused).toHaveBeenCalledOnce();
});
