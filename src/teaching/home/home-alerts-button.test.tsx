import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { HomeAlertsButton } from "./home-alerts-button";
import type { HomeAlert } from "./home-today-data";

freshDatabase();

const chapter = (number: number): HomeAlert => ({
  id: `chapterEnd-c-s-${number}`,
  type: "chapterEnd",
  subjectId: "s",
  message: `فصل ${number}`,
  href: `/content-bank/browse?chapter=${number}`,
  dismissible: true,
});
const BEHIND: HomeAlert = {
  id: "behind",
  type: "behind",
  subjectIds: ["s"],
  message: "عقب",
  href: "/reports/teaching",
  dismissible: false,
};

const dismissed = async () => (await repositories.teacher.getCurrent())?.dismissedChapterAlerts;
const dismiss = () => page.getByRole("button", { name: "رد کردن" });

test("an alert leads to what can be done about it; only chapters can be dismissed", async () => {
  render(<HomeAlertsButton alerts={[BEHIND, chapter(3)]} />);
  await page.getByRole("button", { name: "هشدارها و یادآوری‌ها" }).click();
  await expect
    .element(page.getByRole("link", { name: /^فصل 3/ }))
    .toHaveAttribute("href", "/content-bank/browse?chapter=3");
  expect(dismiss().all()).toHaveLength(1);
});

test("a refused dismissal offers to try again, and after the last one the sheet closes", async () => {
  render(<HomeAlertsButton alerts={[chapter(3)]} />);
  await page.getByRole("button", { name: "هشدارها و یادآوری‌ها" }).click();
  await dismiss().click();
  await expect.element(page.getByText("ذخیره نشد؛ دوباره بزن")).toBeVisible();
  await repositories.teacher.create({ fullName: "مریم نادری" });
  await dismiss().click();
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  expect(await dismissed()).toEqual(["chapterEnd-c-s-3"]);
});
