import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { patchSyncStatus } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { seedClassroom } from "@/testing/seed";
import { AccountDeletionSection } from "./account-deletion-section";
import { accountDeletionService } from "./account-deletion-service";
import { reopenDatabase } from "./wipe";

freshDatabase();

const PREVIEW = "GET /account/deletion-preview";
const DELETE = "POST /account/delete";
const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
const word = page.getByRole("textbox");
const confirm = page.getByRole("button", { name: "حذف کن" });

let devices = 0;
let server: ReturnType<typeof installServer>;
beforeEach(async () => {
  server = installServer();
  server.answer(PREVIEW, () => ({ syncRecords: 1200, backups: 2, hasPhone: true }));
  server.answer(DELETE, () => ({}));
  await seedClassroom();
  await repositories.appSettings.patch({ deviceToken: `device ${++devices}`, phone: "09120000000" });
});

test("the account goes with everything once the word is written", async () => {
  const onDeleted = vi.fn();
  render(<AccountDeletionSection onDeleted={onDeleted} />);
  await press("حذف حساب و همه‌ی اطلاعات");
  await expect.element(page.getByText("(۱۲۰۰ مورد)")).toBeVisible();
  await expect.element(page.getByText("۲ نسخه‌ی پشتیبان ابری")).toBeVisible();
  await word.fill("حذف‌");
  await expect.element(confirm).toBeDisabled();
  await word.fill(" حذف ");
  await confirm.click();
  await expect.poll(() => onDeleted.mock.calls.length).toBe(1);
  expect(server.bodiesOf(DELETE)).toEqual([{ confirm: "حذف" }]);
  await reopenDatabase();
  expect(await db.classrooms.count()).toBe(0);
});

test("what the server refuses changes nothing here, and is told in its words", async () => {
  server.refuse(DELETE, 500, { code: "deletion_failed", message: "حذف انجام نشد." });
  render(<AccountDeletionSection />);
  await press("حذف حساب و همه‌ی اطلاعات");
  await word.fill("حذف");
  await confirm.click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("حذف انجام نشد.");
  await expect.element(word).toHaveValue("حذف");
  expect(await db.classrooms.count()).toBe(1);
});

test("whoever was signed out reads so instead of being told that there is no account", async () => {
  server.refuse(PREVIEW, 401, { code: "unauthorized" });
  render(<AccountDeletionSection />);
  await press("حذف حساب و همه‌ی اطلاعات");
  await expect.element(page.getByRole("alert")).toHaveTextContent("این گوشی از حساب خارج شده");
  await expect.element(word).not.toBeInTheDocument();
  server.disconnect();
  await press("حذف حساب و همه‌ی اطلاعات");
  await expect.element(page.getByRole("alert")).toHaveTextContent("برای حذف حساب باید به اینترنت وصل باشی.");
});

test("a device that is only half signed in again deletes nothing in the place of the account", async () => {
  server.answer(PREVIEW, () => ({ syncRecords: 0, backups: 0, hasPhone: false }));
  expect(await accountDeletionService.preview()).toMatchObject({ ok: true });
  patchSyncStatus({ phase: "stopped", reason: "unauthorized" });
  onTestFinished(() => patchSyncStatus({ phase: "off", reason: null }));
  expect(await accountDeletionService.preview()).toEqual({ ok: false, error: "unauthorized" });
});

test("without an account only the device is wiped", async () => {
  await repositories.appSettings.patch({ deviceToken: undefined, phone: undefined });
  render(<AccountDeletionSection />);
  await press("حذف حساب و همه‌ی اطلاعات");
  await expect.element(page.getByText("حساب سروری نداری")).toBeVisible();
  const wipe = vi.fn(async () => undefined);
  expect(await accountDeletionService.deleteEverything("حذف", wipe)).toEqual({ ok: true, data: true });
  expect([server.calls.length, wipe.mock.calls.length]).toEqual([0, 1]);
});

test("after a failed wipe only the wipe is left to do, without a network too", async () => {
  server.refuse(DELETE, 409, { code: "already_deleted" });
  const blocked = async () => "wipe_blocked" as const;
  expect(await accountDeletionService.deleteEverything("حذف", blocked)).toEqual({
    ok: false,
    error: "wipe_blocked",
  });
  server.disconnect();
  expect(await accountDeletionService.deleteEverything("حذف", async () => undefined)).toMatchObject({
    ok: true,
  });
  expect(server.bodiesOf(DELETE)).toHaveLength(1);
});
