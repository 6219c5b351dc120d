import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { getServerSyncStatus, type SyncStatus } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import { NOTICE_VERSION, writeSyncSettings } from "@/store/core/settings-row";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { SyncStatusPanel, SyncStatusSection } from "./sync-status-section";

freshDatabase();

const syncNow = page.getByRole("button", { name: "همگام‌سازی الان" });

function show(fields: Partial<SyncStatus>, rejected = 0, isChoicePending = false) {
  const actions = { onSyncNow: vi.fn(), onSignIn: vi.fn(), onChoose: vi.fn() };
  const status = { ...getServerSyncStatus(), ...fields };
  render(
    <SyncStatusPanel status={status} rejected={rejected} isChoicePending={isChoicePending} {...actions} />,
  );
  return actions;
}

test("the teacher sees what waits and why, and can have it sent", async () => {
  const { onSyncNow } = show({ phase: "stopped", reason: "backoff", queued: 12 }, 2);
  await expect.element(page.getByText("اتصال برقرار نشد")).toBeVisible();
  await expect.element(page.getByText("تغییرهای در صف: ۱۲")).toBeVisible();
  await expect.element(page.getByText("هنوز همگام‌سازی موفقی نبوده است")).toBeVisible();
  await expect.element(page.getByText("۲ تغییر به سرور نرسید و فقط روی همین گوشی مانده است")).toBeVisible();
  await syncNow.click();
  expect(onSyncNow).toHaveBeenCalledOnce();
});

test("what only she can do stands there as a button", async () => {
  const { onSignIn, onChoose } = show({ phase: "stopped", reason: "token_expired" }, 0, true);
  await page.getByRole("button", { name: "ورود دوباره با شماره" }).click();
  await page.getByRole("button", { name: "تصمیم درباره‌ی اطلاعات این گوشی و حساب" }).click();
  expect([onSignIn, onChoose].map((action) => action.mock.calls.length)).toEqual([1, 1]);
});

test("the first upload shows how far it is, and needs no second round beside it", async () => {
  show({ phase: "running", initialUpload: { sent: 300, total: 1200 } });
  await expect.element(page.getByRole("progressbar")).toHaveAttribute("aria-valuenow", "25");
  await expect.element(page.getByText("۲۵٪ (۳۰۰ از ۱۲۰۰)")).toBeVisible();
  await expect.element(syncNow).toBeDisabled();
});

test("there is nothing to see before the teacher has an account", async () => {
  const { id } = await repositories.appSettings.create({});
  render(<SyncStatusSection />);
  await expect.element(syncNow).not.toBeInTheDocument();
  await db.appSettings.update(id, { phone: "0912" });
  await writeSyncSettings(db, { syncNoticeAckVersion: NOTICE_VERSION });
  await expect.element(syncNow).toBeVisible();
});
