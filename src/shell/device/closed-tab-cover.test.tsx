import Dexie from "dexie";
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { pageIsIdle } from "@/platform/idle";
import { AppInitGate } from "@/shell/start/app-init-gate";
import { startApplication } from "@/shell/start/start-application";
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

test("a page that is older than the database is covered before it can take the teacher for a new one", async () => {
  db.close();
  const newer = new LocalDatabase(db.name);
  newer.version(db.verno + 1).stores({});
  await newer.open();
  newer.close();
  onTestFinished(async () => {
    vi.restoreAllMocks();
    await Dexie.delete(db.name);
    await db.open();
  });

  for (const complain of ["error", "trace"] as const) vi.spyOn(console, complain).mockReturnValue();
  await expect(db.open()).rejects.toThrow("newer version");
  render(
    <>
      <AppInitGate>خوش آمدی</AppInitGate>
      <ClosedTabCover />
    </>,
  );
  await expect.element(page.getByRole("alertdialog")).toBeVisible();
  await startApplication();
  await pageIsIdle();
  expect(document.body.textContent).not.toContain("خوش آمدی");
});
