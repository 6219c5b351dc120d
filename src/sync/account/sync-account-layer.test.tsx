import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { getSyncStatus } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import type { AppSettings } from "@/store/core/records";
import { NOTICE_VERSION, readSettingsRow } from "@/store/core/settings-row";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { until } from "@/testing/until";
import { needsRelogin } from "../engine/sync-texts";
import { requestAccountChoiceSheet, useAccountPrompts } from "./account-prompts-state";
import { AccountSection } from "./sign-in/account-section";
import { SyncAccountLayer } from "./sync-account-layer";

freshDatabase();
beforeEach(() => {
  vi.spyOn(console, "info").mockReturnValue();
  useAccountPrompts.setState({ notice: "none", postponedChoice: undefined });
});

const text = (part: string | RegExp) => page.getByText(part);
const button = (name: string) => page.getByRole("button", { name, exact: true });
const sheet = (name: string) => page.getByRole("dialog", { name });
const shown = (place: ReturnType<typeof text>) => until(() => expect.element(place).toBeVisible());

async function open(settings: Partial<AppSettings>) {
  const server = installServer();
  await repositories.appSettings.ensureSettings();
  await repositories.appSettings.patch(settings);
  const { rerender } = render(<SyncAccountLayer key="home" />);
  return { server, goOn: () => rerender(<SyncAccountLayer key="students" />) };
}

test("who signed in before the notice reads it until she closes it, and the server hears of it", async () => {
  const { server, goOn } = await open({ phone: "09123456789", deviceToken: "token" });
  await shown(text(/^از این نسخه، اطلاعات دورویک/));
  await until(async () => expect((await readSettingsRow(db))?.syncNoticeAckVersion).toBe(NOTICE_VERSION));
  await until(() => expect(server.bodiesOf("POST /sync/notice")).toContainEqual({ version: NOTICE_VERSION }));
  goOn();
  await shown(text(/^از این نسخه، اطلاعات دورویک/));
  await button("بستن").click();
  goOn();
  await expect.element(text(/^از این نسخه، اطلاعات دورویک/)).not.toBeInTheDocument();
});

test("a withdrawn device explains each refused change, and asks nothing else", async () => {
  const side = { classrooms: 1, students: 3 };
  const choice = {
    accountKey: "phone:09123456789",
    local: side,
    server: side,
    at: "2026-10-05T08:00:00.000Z",
  };
  const [student] = await seedStudents(await seedClassroom(), 1);
  await open({ phone: "09123456789", syncWithdrawn: true, syncAccountChoice: choice });
  await shown(text(/^فقط‌خواندنی —/));
  setReadOnlyMode(db.name, true);
  const refused = () =>
    expect(repositories.student.update({ id: student?.id ?? "", firstName: "آوا" })).rejects.toThrow();
  for (const way of ["باشه", "گرفتن خروجی"]) {
    await refused();
    await sheet("این گوشی فقط‌خواندنی است").getByRole("button", { name: way }).click();
  }
  await expect.element(sheet("گرفتن خروجی")).toBeVisible();
  await expect.element(sheet("اطلاعات این گوشی و اطلاعات حسابت")).not.toBeInTheDocument();
});

test("who can't bring her records back because she is signed out finds the way in", async () => {
  const { server, goOn } = await open({ phone: "09123456789", deviceToken: "token", syncWithdrawn: true });
  server.refuse("POST /sync/rejoin", 401, { code: "unauthorized" });
  await shown(button("بازگشت"));
  await button("بازگشت").click();
  await sheet("بازگشت به نگهداری روی سرور").getByRole("button", { name: "بازگشت", exact: true }).click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("این گوشی از حساب خارج شده");
  goOn();
  render(<AccountSection />);
  await button("ورود دوباره").click();
  await button("ورود دوباره با شماره").click();
  await page.getByRole("textbox", { name: "کد تأیید" }).fill("12345");
  await button("تأیید").click();
  await shown(text("ورود انجام شد؛ همگام‌سازی ادامه پیدا می‌کند."));
  expect(needsRelogin(getSyncStatus())).toBe(false);
});

test("a question that she puts off stays away until she asks for it, or another one comes", async () => {
  const side = { classrooms: 1, students: 3 };
  const choice = {
    accountKey: "phone:09123456789",
    local: side,
    server: side,
    at: "2026-10-05T08:00:00.000Z",
  };
  const { goOn } = await open({
    phone: "09123456789",
    syncNoticeAckVersion: NOTICE_VERSION,
    syncNoticeSentVersion: NOTICE_VERSION,
    syncAccountChoice: choice,
  });
  const question = sheet("اطلاعات این گوشی و اطلاعات حسابت");
  await shown(question);
  await button("بعداً").click();
  goOn();
  await expect.element(question).not.toBeInTheDocument();
  requestAccountChoiceSheet();
  await shown(question);
  await button("بعداً").click();
  await expect.element(question).not.toBeInTheDocument();
  await repositories.appSettings.patch({ syncAccountChoice: { ...choice, at: "2026-10-06T08:00:00.000Z" } });
  await shown(question);
});

test("a number is bound from any page, and her other devices can be signed out", async () => {
  const { server } = await open({ deviceToken: "token" });
  server.answer("POST /auth/otp/verify", ({ body }) => ({
    phone: body.phone,
    action: "recovered",
    evictedDevices: 2,
  }));
  server.answer("GET /devices", () => ({
    devices: [
      { id: "mine", platform: "web", isCurrent: true },
      { id: "lost", platform: "android" },
    ],
    limit: 5,
  }));
  await shown(button("تکمیل حساب"));
  await button("تکمیل حساب").click();
  await button("اتصال شماره").click();
  await expect.element(button("ارسال کد")).toBeDisabled();
  await page.getByRole("textbox", { name: "شماره موبایلت" }).fill("۰۹۱۲۳۴۵۶۷۸۹");
  await page.getByRole("checkbox").click();
  await button("ارسال کد").click();
  await expect.element(page.getByRole("button", { name: /^ارسال دوباره تا/ })).toBeDisabled();
  await page.getByRole("textbox", { name: "کد تأیید" }).fill("۱۲۳۴۵");
  await button("تأیید").click();
  await shown(text("حسابت برگشت."));
  await expect.element(text("۲ دستگاه قدیمی خودکار خارج شد.")).toBeVisible();
  await expect.element(button("تکمیل حساب")).not.toBeInTheDocument();
  await button("باشه").click();

  await button("دستگاه‌های من").click();
  await expect.element(text("حداکثر ۵ دستگاه هم‌زمان.")).toBeVisible();
  server.refuse("POST /devices/revoke", 404, { code: "device_not_found" });
  await button("حذف دستگاه").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("این دستگاه پیدا نشد.");
  server.answer("POST /devices/revoke", () => ({}));
  server.refuse("GET /devices", 500, { code: "broken" });
  await button("حذف دستگاه").click();
  await expect.element(text("گوشی اندروید")).not.toBeInTheDocument();
  await expect.element(text("مرورگر")).toBeVisible();
});
