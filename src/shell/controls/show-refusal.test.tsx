import { useState } from "react";
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { render } from "@/testing/render";
import { Button } from "./button";
import { ErrorBanner } from "./error-banner";
import { ActionError } from "./field";

function LongPage({ news }: { news?: string }) {
  const [isRefused, setRefused] = useState(false);
  return (
    <>
      {news && <ErrorBanner>{news}</ErrorBanner>}
      {isRefused && <ErrorBanner>ذخیره نشد</ErrorBanner>}
      <div className="h-[200vh]" />
      {isRefused && <ActionError>نام خالی است</ActionError>}
      <div className="h-[200vh]" />
      <input aria-label="نام" />
      <Button onClick={() => setRefused(true)}>ذخیره</Button>
      <Button>پیشنهاد</Button>
    </>
  );
}

const press = (name: string) => page.getByRole("button", { name }).click();

test("a refused press shows why, at the first of several sentences", async () => {
  render(<LongPage />);
  await press("ذخیره");
  await expect.element(page.getByText("ذخیره نشد")).toBeInViewport();
  await expect.element(page.getByText("نام خالی است")).not.toBeInViewport();
});

test("a sentence that comes by itself leaves the page where it is", async () => {
  const { rerender } = render(<LongPage />);
  await press("پیشنهاد");
  await page.getByRole("textbox").click();
  rerender(<LongPage news="اتصال قطع شد" />);
  await expect.element(page.getByRole("alert")).not.toBeInViewport();
  await expect.element(page.getByRole("textbox")).toBeInViewport();
});
