import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { setGradingScale } from "@/assessment/grading-scale";
import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedClassroom } from "@/testing/seed";
import { ReportsIndexPage } from "./reports-index-page";

freshDatabase();

test("eight reports stand in their order, and the last one's name follows the grading", async () => {
  await seedClassroom({ grade: 5 });
  await db.teachers.add({ ...createBaseEntity(), fullName: "مریم حسینی" });
  render(<ReportsIndexPage />);
  const tiles = page.getByRole("link");
  await expect.poll(() => tiles.elements().length).toBe(8);
  await expect.element(tiles.first()).toHaveTextContent("گزارش ماه من");
  await expect.element(tiles.last()).toHaveTextContent("کارنامه توصیفیتوصیف هر دانش‌آموز در هر درس");
  await setGradingScale("numeric20");
  await expect.element(tiles.last()).toHaveTextContent("کارنامهمیانگین و کمینه‌ی نمره‌ی هر دانش‌آموز در هر درس");
});
