import { useState } from "react";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { UpdateCard } from "@/shell/update/update-card";
import { render } from "@/testing/render";
import { Button } from "./button";
import { ChoiceDialog } from "./choice-dialog";
import { ErrorBanner } from "./error-banner";
import { ActionError } from "./field";
import { SaveBar } from "./save-bar";

function LongPage({ news }: { news?: string }) {
  const [isRefused, setRefused] = useState(false);
  return (
    <>
      {news && <ErrorBanner>{news}</ErrorBanner>}
      {isRefused && <ErrorBanner>ذخیره نشد</ErrorBanner>}
      <div className="h-[200vh]" />
      {isRefused && <ActionError>نام خالی است</ActionError>}
      <div className="h-[200vh]" />
      <textarea aria-label="نام" />
      <input type="file" aria-label="فایل" hidden onChange={() => setRefused(true)} />
      <Button onClick={() => setRefused(true)}>ذخیره</Button>
      <Button onClick={() => document.querySelector<HTMLElement>("[type=file]")?.click()}>انتخاب فایل</Button>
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

test("so does a refused file, also while a newer version is offered", async () => {
  const { container } = render(
    <>
      <LongPage />
      <UpdateCard title="دورویک تازه شد!" text="نسخه‌ی تازه آماده است" onLater={() => {}}>
        {undefined}
      </UpdateCard>
    </>,
  );
  await press("انتخاب فایل");
  const picker = container.querySelector("[type=file]");
  if (picker) await userEvent.upload(picker, new File(["?"], "list.csv"));
  await expect.element(page.getByText("ذخیره نشد")).toBeInViewport();
});

test("a sentence that comes by itself leaves the page where it is, also while she writes lines", async () => {
  const { rerender } = render(<LongPage />);
  await press("پیشنهاد");
  await page.getByRole("textbox").click();
  await userEvent.keyboard("{Enter}");
  rerender(<LongPage news="اتصال قطع شد" />);
  await expect.element(page.getByRole("alert")).not.toBeInViewport();
  await expect.element(page.getByRole("textbox")).toBeInViewport();
});

function Question() {
  const [step, setStep] = useState<"page" | "question" | "refused">("page");
  return (
    <div className="page">
      <div className="h-[200vh]" />
      <Button onClick={() => setStep("question")}>حذف</Button>
      <div className="h-[200vh]" />
      <SaveBar>{step === "refused" && <ErrorBanner>حذف نشد</ErrorBanner>}</SaveBar>
      <ChoiceDialog open={step === "question"} title="حذف شود؟" message="" onCancel={() => {}}>
        <Button onClick={() => setStep("refused")}>بله</Button>
      </ChoiceDialog>
    </div>
  );
}

test("a sentence in sight moves nothing, though the question that she has answered still fades above it", async () => {
  render(<Question />);
  await press("حذف");
  const place = scrollY;
  await press("بله");
  await expect.element(page.getByText("حذف نشد")).toBeInViewport();
  expect(scrollY).toBe(place);
});
