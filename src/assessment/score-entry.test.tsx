import { useState } from "react";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "@/testing/render";
import { ScoreEntry } from "./score-entry";

function Screen() {
  const [score, setScore] = useState<number | null>(null);
  return (
    <>
      <ScoreEntry studentLabel="مریم نادری" score={score} onScore={setScore} />
      <output>{String(score)}</output>
      <button type="button" onClick={() => setScore(12)}>
        از بیرون
      </button>
    </>
  );
}

const field = () => page.getByRole("textbox", { name: "نمره‌ی مریم نادری از ۲۰" });
const shown = () => page.getByRole("status");

test.each(["۱۸٫۵", "18.5", "18/5"])(
  "%s is a score, written in Persian once the field is left",
  async (text) => {
    render(<Screen />);
    await field().fill(text);
    await expect.element(shown()).toHaveTextContent("18.5");
    await userEvent.tab();
    await expect.element(field()).toHaveValue("۱۸٫۵");
  },
);

test.each([
  ["21", "نمره از ۰ تا ۲۰ است"],
  ["15.3", "گام نمره ۰٫۲۵ است (مثل ۱۵٫۲۵ یا ۱۵٫۷۵)"],
  ["خوب", "فقط عدد بنویس، مثل ۱۸ یا ۱۵٫۵"],
])("%s counts as no score and is faulted only after leaving", async (text, message) => {
  render(<Screen />);
  await field().fill(text);
  await expect.element(shown()).toHaveTextContent("null");
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
  await userEvent.tab();
  await expect.element(page.getByRole("alert")).toHaveTextContent(message);

  await page.getByRole("button", { name: "۱۹", exact: true }).click();
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
  await expect.element(field()).toHaveValue("۱۹");
});

test("the press that leaves a faulted score reaches what stands below it", async () => {
  render(<Screen />);
  await field().fill("25");
  await page.getByRole("button", { name: "از بیرون" }).click();
  await expect.element(field()).toHaveValue("۱۲");
});

test("a ready score is taken back by a second tap, and a score from outside is shown", async () => {
  render(<Screen />);
  const twenty = page.getByRole("button", { name: "۲۰", exact: true });
  await twenty.click();
  await expect.element(shown()).toHaveTextContent("20");
  await twenty.click();
  await expect.element(shown()).toHaveTextContent("null");
  await expect.element(field()).toHaveValue("");
  await page.getByRole("button", { name: "از بیرون" }).click();
  await expect.element(field()).toHaveValue("۱۲");
});
