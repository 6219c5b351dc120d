import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import { getTodayString } from "@/store/rules/dates";
import { fixClock } from "@/testing/clock";
import { setPageVisible } from "@/testing/fake-browser";
import { render } from "@/testing/render";
import { useLiveStore } from "./use-live-store";
import { useToday } from "./use-today";

const fetch = vi.fn(async () => `داده‌ی ${getTodayString()}`);
const store = createLiveQueryStore({ fetch, fallback: "", fingerprint: (text) => text });

function Screen() {
  return <p>{useLiveStore(store, useToday()).data}</p>;
}

test("data that depend on the day are read once a day", async () => {
  fixClock("2026-11-09T23:30:00+03:30");
  render(<Screen />);
  await expect.element(page.getByText("داده‌ی 2026-11-09")).toBeVisible();
  fixClock("2026-11-10T07:00:00+03:30");
  setPageVisible(true);
  await expect.element(page.getByText("داده‌ی 2026-11-10")).toBeVisible();
  setPageVisible(true);
  expect(fetch).toHaveBeenCalledTimes(2);
});
