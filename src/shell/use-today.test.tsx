import { expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { fixClock } from "@/testing/clock";
import { setPageVisible } from "@/testing/fake-browser";
import { render } from "@/testing/render";
import { useToday } from "./use-today";

function Today({ isHeld }: { isHeld?: boolean }) {
  return <p>{useToday(isHeld)}</p>;
}

test("a page left open over night shows the new day on return, once what was open there is closed", async () => {
  fixClock("2026-11-09T23:30:00+03:30");
  const { rerender } = render(<Today />);
  await expect.element(page.getByText("2026-11-09")).toBeVisible();
  fixClock("2026-11-10T07:00:00+03:30");
  setPageVisible(true);
  await expect.element(page.getByText("2026-11-10")).toBeVisible();

  rerender(<Today isHeld />);
  fixClock("2026-11-11T07:00:00+03:30");
  setPageVisible(true);
  rerender(<Today isHeld />);
  await expect.element(page.getByText("2026-11-10")).toBeVisible();
  rerender(<Today />);
  await expect.element(page.getByText("2026-11-11")).toBeVisible();
});

test("a page on a screen that never sleeps turns by itself in the morning, not under her hand at midnight", async () => {
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  onTestFinished(() => void vi.useRealTimers());
  fixClock("2026-11-09T23:59:00+03:30");
  render(<Today />);
  fixClock("2026-11-10T00:01:00+03:30");
  vi.advanceTimersByTime(60_000);
  await expect.element(page.getByText("2026-11-09")).toBeVisible();
  fixClock("2026-11-10T07:00:00+03:30");
  vi.advanceTimersByTime(60_000);
  await expect.element(page.getByText("2026-11-10")).toBeVisible();
});
