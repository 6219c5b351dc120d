import { expect, onTestFinished, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { db, LocalDatabase } from "@/store/core/db";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { ClosedTabCover } from "./closed-tab-cover";

freshDatabase();

test("a tab that has lost its database is covered, and nothing behind the cover can be used", async () => {
  render(
    <>
      <button type="button">ذخیره</button>
      <ClosedTabCover />
    </>,
  );
  const cover = page.getByRole("alertdialog");
  await expect.element(cover).not.toBeInTheDocument();

  await new LocalDatabase(db.name).delete();
  onTestFinished(async () => void (await db.open()));
  await expect.element(cover).toBeVisible();
  await userEvent.keyboard("{Escape}{Escape}");
  await expect.element(cover).toBeVisible();
  const behind = page.getByRole("button", { name: "ذخیره", includeHidden: true }).element();
  if (behind instanceof HTMLElement) behind.focus();
  expect(document.activeElement).not.toBe(behind);
});
