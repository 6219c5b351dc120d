import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { catchDownloads, textOf } from "@/testing/downloads";
import { installPhone } from "@/testing/fake-phone";
import { render } from "@/testing/render";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { SettingsPage } from "./settings-page";
import { settingsService } from "./settings-service";

freshDatabase();

const lastBackupAt = async () => (await repositories.appSettings.getSettings())?.lastBackupAt;
const press = (name: string) => page.getByRole("button", { name }).click();

beforeEach(async () => {
  fixClock("2026-11-09T00:30:00+03:30");
  await seedStudents(await seedClassroom({ name: "پنجم الف" }), 3);
});

async function openData() {
  render(<SettingsPage />);
  await page.getByRole("tab", { name: "داده‌های من" }).click();
}

test("a browser downloads the backup under the day that the teacher has", async () => {
  const downloads = catchDownloads();
  await openData();
  await press("دانلود فایل پشتیبان");
  await expect.element(page.getByText("فایل پشتیبان دانلود شد")).toBeVisible();
  await expect.element(page.getByText("آخرین پشتیبان: ۱۸ آبان ساعت ۰۰:۳۰")).toBeVisible();
  expect(downloads[0]?.name).toBe("dorvik-backup-2026-11-09.json");
  expect(settingsService.validateBackup(JSON.parse(await textOf(downloads[0])))).toBe(true);
});

test("a phone says where the backup lies, and keeps the day's first beside the second", async () => {
  const phone = installPhone();
  await openData();
  await press("دانلود فایل پشتیبان");
  await expect.element(page.getByText("ذخیره شد در Documents/Dorvik")).toBeVisible();
  await settingsService.exportBackup();
  expect([...phone.files.keys()]).toEqual([
    "documents/Dorvik/dorvik-backup-2026-11-09.json",
    "documents/Dorvik/dorvik-backup-2026-11-09-2.json",
  ]);
});

test("a backup that got no further than a folder which the phone empties has failed", async () => {
  installPhone().plugins.Filesystem.writeFile.mockRejectedValueOnce(new Error("Permission denied"));
  await openData();
  await press("دانلود فایل پشتیبان");
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در ایجاد پشتیبان");
  expect(await lastBackupAt()).toBeUndefined();
});

test("a chosen file tells its day and content before it replaces anything", async () => {
  // It would write the file with a clock of its own.
  vi.stubGlobal("Worker", undefined);
  onTestFinished(() => void vi.unstubAllGlobals());
  const downloads = catchDownloads();
  await settingsService.exportBackup();
  const backup = new File([await textOf(downloads[0])], "backup.json");
  await openData();
  const choose = (file: File) => {
    const picker = document.querySelector("input[type=file]");
    return picker && userEvent.upload(picker, file);
  };
  await choose(new File(["<html>"], "page.json"));
  await expect.element(page.getByText("فایل پشتیبان معتبر نیست")).toBeVisible();
  await press("دانلود فایل پشتیبان");
  await expect.element(page.getByText("فایل پشتیبان دانلود شد")).toBeVisible();
  await expect.element(page.getByText("فایل پشتیبان معتبر نیست")).not.toBeInTheDocument();
  await choose(backup);
  await expect.element(page.getByText("به‌جایش نسخه‌ی ۱۸ آبان ساعت ۰۰:۳۰ می‌نشیند")).toBeVisible();
  await expect.element(page.getByText("۳ دانش‌آموز")).toBeVisible();
  await press("انصراف");
  await expect.element(page.getByRole("button", { name: "بازیابی پشتیبان" })).toBeVisible();
});
