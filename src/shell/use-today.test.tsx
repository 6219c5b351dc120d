import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { fixClock } from "@/testing/clock";
import { setPageVisible } from "@/testing/fake-browser";
import { render } from "@/testing/render";
import { useToday } from "./use-today";

function Today() {
  return <p>{useToday()}</p>;
}

test("a page left open over night shows the new day on return", async () => {
  fixClock("2026-11-09T23:30:00+03:30");
  render(<Today />);
  await expect.element(page.getByText("2026-11-09")).toBeVisible();
  fixClock("2026-11-10T07:00:00+03:30");
  setPageVisible(true);
  await expect.element(page.getByText("2026-11-10")).toBeVisible();
});
