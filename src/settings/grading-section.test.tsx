import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { db } from "@/store/core/db";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedClassroom } from "@/testing/seed";
import { GradingSection } from "./grading-section";

freshDatabase();
const option = (name: RegExp) => page.getByRole("group", { name: "نظام نمره" }).getByRole("button", { name });

test("scores out of 20 are chosen with the levels that they give, also beside a secondary class", async () => {
  await seedClassroom({ grade: 8 });
  await repositories.teacher.create({ fullName: "سارا کریمی" });
  render(<GradingSection />);
  await expect.element(page.getByText(/کلاس فعالت متوسطه است/)).toBeVisible();
  await expect.element(option(/توصیفی/)).toHaveAttribute("aria-pressed", "true");
  await option(/نمره از ۲۰/).click();
  await expect.element(page.getByRole("listitem").first()).toHaveTextContent("۱۷ به بالا: خیلی خوب");
  await expect.element(page.getByRole("listitem").last()).toHaveTextContent("زیر ۱۰: نیاز به تلاش بیشتر");
  expect(await repositories.teacher.getCurrent()).toMatchObject({ gradingScale: "numeric20" });

  setReadOnlyMode(db.name, true);
  await option(/توصیفی/).click();
  await expect.element(page.getByRole("alert")).toBeVisible();
  await expect.element(option(/نمره از ۲۰/)).toHaveAttribute("aria-pressed", "true");
});
