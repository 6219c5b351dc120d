import { expect, test } from "vitest";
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
