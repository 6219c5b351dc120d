import { expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { AppInitGate } from "./app-init-gate";
import { RootRedirectPage } from "./root-redirect-page";

freshDatabase();

const failure = page.getByText("اطلاعات ذخیره‌شده باز نشد");

test("a database that can't be opened for once shows no page, or a teacher would set up her class again", async () => {
  db.close({ disableAutoOpen: false });
  for (const complain of ["error", "trace", "warn"] as const) vi.spyOn(console, complain).mockReturnValue();
  vi.spyOn(IDBFactory.prototype, "open").mockImplementation(() => {
    throw new DOMException("The disk is full", "UnknownError");
  });
  onTestFinished(async () => {
    vi.restoreAllMocks();
    await db.open();
  });
  render(<AppInitGate>خوش آمدی</AppInitGate>);
  await expect.element(failure).toBeVisible();
  expect(document.body.textContent).not.toContain("خوش آمدی");
});

test("the bare address leads nowhere while the settings can't be read", async () => {
  vi.spyOn(repositories.appSettings, "getSettings").mockRejectedValue(new Error("The disk is full"));
  onTestFinished(() => void vi.restoreAllMocks());
  const { hook, history } = memoryLocation({ path: "/", record: true });
  render(
    <Router hook={hook}>
      <RootRedirectPage />
    </Router>,
  );
  await expect.element(failure).toBeVisible();
  expect(history).toEqual(["/"]);
});
