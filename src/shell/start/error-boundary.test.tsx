import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { crashReportService } from "@/shell/server/crash-report-service";
import { render } from "@/testing/render";
import { CatchErrors } from "./catch-errors";
import { ErrorBoundary } from "./error-boundary";

let isBroken = true;

function Screen({ name = "صفحه" }: { name?: string }) {
  if (isBroken) throw new Error("فهرست خراب است");
  return <h1>{name}</h1>;
}

beforeEach(() => {
  isBroken = true;
  vi.spyOn(console, "error").mockImplementation(() => {});
  return () => vi.restoreAllMocks();
});

test("what nothing else catches is reported and told, with a way to start again", async () => {
  const capture = vi.spyOn(crashReportService, "capture").mockImplementation(() => {});
  render(
    <ErrorBoundary>
      <Screen />
    </ErrorBoundary>,
  );
  await expect.element(page.getByRole("heading", { name: "مشکلی پیش آمد" })).toBeVisible();
  await expect.element(page.getByText("فهرست خراب است")).toBeVisible();
  await expect.element(page.getByRole("button", { name: "بارگذاری مجدد" })).toBeEnabled();
  expect(capture).toHaveBeenCalledExactlyOnceWith(expect.any(Error), "render");
});

test("a page that failed is drawn again on request, and its failure ends with it", async () => {
  const at = (place: string) => (
    <CatchErrors
      place={place}
      fallback={(_, retry) => (
        <button type="button" onClick={retry}>
          دوباره
        </button>
      )}
    >
      <Screen name={place} />
    </CatchErrors>
  );
  const { rerender } = render(at("/home"));
  await page.getByRole("button", { name: "دوباره" }).click();
  await expect.element(page.getByRole("button", { name: "دوباره" })).toBeVisible();
  isBroken = false;
  await page.getByRole("button", { name: "دوباره" }).click();
  await expect.element(page.getByRole("heading", { name: "/home" })).toBeVisible();

  isBroken = true;
  rerender(at("/home"));
  await expect.element(page.getByRole("button", { name: "دوباره" })).toBeVisible();
  isBroken = false;
  rerender(at("/students"));
  await expect.element(page.getByRole("heading", { name: "/students" })).toBeVisible();
});
