import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { patchSyncStatus } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { catchDownloads } from "@/testing/downloads";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { seedClassroom } from "@/testing/seed";
import { DeviceExitSection } from "./device-exit-section";
import { deviceExitService } from "./device-exit-service";
import { reopenDatabase } from "./wipe";

freshDatabase();

const button = (name: string) => page.getByRole("button", { name, exact: true });
const sheet = page.getByRole("dialog");

beforeEach(async () => {
  installServer();
  fixClock("2026-11-09T08:00:00+03:30");
  patchSyncStatus({ reason: null });
  await seedClassroom();
});

test("without an account a file comes first, and nothing goes before it has arrived", async () => {
  const downloads = catchDownloads();
  const onLeft = vi.fn();
  render(<DeviceExitSection onLeft={onLeft} />);
  await button("پاک کردن اطلاعات این دستگاه").click();
  await button("فایل پشتیبان بگیر و پاک کن").click();
  await button("نه، فایل را نمی‌بینم").click();
  await expect.element(sheet.getByRole("status")).toHaveTextContent("چیزی پاک نشد.");
  expect(await db.classrooms.count()).toBe(1);

  // Closing the question is a no, too.
  await button("فایل پشتیبان بگیر و پاک کن").click();
  await button("بستن").click();
  await expect.element(sheet).not.toBeInTheDocument();
  expect(await db.classrooms.count()).toBe(1);

  await button("پاک کردن اطلاعات این دستگاه").click();
  await button("فایل پشتیبان بگیر و پاک کن").click();
  await button("بله، فایل ذخیره شد").click();
  await expect.poll(() => onLeft.mock.calls.length).toBe(1);
  expect(downloads[0]?.name).toBe("dorvik-before-logout-1405-08-18-080000.json");
  await reopenDatabase();
  expect(await db.classrooms.count()).toBe(0);
});

test("nobody stays on records that go as soon as another tab is closed", async () => {
  vi.spyOn(deviceExitService, "logout").mockResolvedValueOnce({ ok: false, error: "wipe_blocked" });
  render(<DeviceExitSection />);
  await button("پاک کردن اطلاعات این دستگاه").click();
  await button("بدون پشتیبان پاک کن").click();
  await button("بله، پاک کن").click();
  await expect.element(button("دوباره امتحان کن")).toBeVisible();
  await expect.element(button("بمان")).not.toBeInTheDocument();
  await button("بستن").click();
  await expect.element(sheet).toHaveAttribute("data-state", "open");
});

test("with an account the teacher reads what hasn't been sent, and says twice that she leaves without it", async () => {
  await repositories.appSettings.patch({ phone: "09120000000" });
  const onLeft = vi.fn();
  render(<DeviceExitSection onLeft={onLeft} />);
  await button("خروج از حساب").click();
  await sheet.getByRole("button", { name: "خروج از حساب" }).click();
  await expect
    .element(sheet)
    .toHaveTextContent(/[۱-۹] تغییر هنوز به سرور نرسیده \(همگام‌سازی این دستگاه روشن نیست\)/);
  await button("بدون ارسال خارج شو").click();
  await expect.element(sheet).toHaveTextContent(/مطمئنی؟ [۱-۹] تغییر برای همیشه از بین می‌رود\./);
  expect(onLeft).not.toHaveBeenCalled();
  await button("بله، بدون ارسال خارج شو").click();
  await expect.poll(() => onLeft.mock.calls.length).toBe(1);
});

test("a phone whose account was deleted elsewhere holds the last copy, and says so", async () => {
  await repositories.appSettings.patch({ phone: "09120000000" });
  patchSyncStatus({ phase: "stopped", reason: "account_deleted" });
  render(<DeviceExitSection />);
  await expect.element(page.getByText("اطلاعاتت جایی جز همین دستگاه نیست")).toBeVisible();
});
