import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { db } from "@/store/core/db";
import { acknowledgeNotice } from "@/store/core/settings-row";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { installPhone } from "@/testing/fake-phone";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { until } from "@/testing/until";
import { cloudBackupService } from "../../backup/cloud-backup-service";
import { OnboardingAccountStep } from "./onboarding-account-step";

freshDatabase();

const button = (name: string) => page.getByRole("button", { name, exact: true });
const field = (name: string) => page.getByRole("textbox", { name });

async function openCodeView(server = installServer()) {
  const { hook, history } = memoryLocation({ path: "/onboarding/account", record: true });
  const { rerender } = render(
    <Router hook={hook}>
      <OnboardingAccountStep />
    </Router>,
  );
  await button("ورود با شماره موبایل").click();
  await field("شماره موبایلت").fill("۰۹۱۲۳۴۵۶۷۸۹");
  await page.getByRole("checkbox").click();
  await button("ارسال کد").click();
  await field("کد تأیید").fill("۱۲۳۴۵");
  return { server, history, rerender };
}

test("only a refused code is marked as wrong; it can be corrected, and a right one leads on", async () => {
  const { server, history } = await openCodeView();
  server.refuse("POST /auth/otp/verify", 429, { code: "ip_rate_limited" });
  await button("تأیید").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("از این شبکه درخواست زیاد بوده.");
  await expect.element(field("کد تأیید")).not.toHaveAttribute("aria-invalid");
  server.refuse("POST /auth/otp/verify", 400, { code: "otp_invalid", attemptsRemaining: 2 });
  await button("تأیید").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("کد واردشده درست نیست. ۲ تلاش مانده.");
  await expect.element(field("کد تأیید")).toHaveAttribute("aria-invalid", "true");

  server.answer("POST /auth/otp/verify", ({ body }) => ({ phone: body.phone, action: "bound" }));
  await field("کد تأیید").fill("54321");
  await button("تأیید").click();
  await expect.poll(() => history.at(-1)).toBe("/onboarding/teacher");
  expect(server.bodiesOf("POST /auth/otp/verify").slice(1)).toMatchObject([
    { phone: "09123456789", code: "12345" },
    { phone: "09123456789", code: "54321" },
  ]);
});

test("a phone that was signed out before the first run has ended comes back with its number", async () => {
  await repositories.appSettings.ensureSettings();
  await repositories.appSettings.patch({ phone: "09123456789", deviceToken: "signed out" });
  const server = installServer();
  server.answer("POST /auth/otp/request", ({ token, body }) =>
    token === "signed out"
      ? Response.json({ error: { code: "unauthorized" } }, { status: 401 })
      : { phone: body.phone, resendAfter: 60 },
  );
  const { history } = await openCodeView(server);
  await button("تأیید").click();
  await expect.poll(() => history.at(-1)).toBe("/onboarding/teacher");
});

test("with a code that the phone fills in goes the word about the refused one", async () => {
  const phone = installPhone();
  const { server } = await openCodeView();
  server.refuse("POST /auth/otp/verify", 400, { code: "otp_invalid" });
  await button("تأیید").click();
  await expect.element(page.getByRole("alert")).toBeVisible();
  await phone.tell("smsOtp", { text: "کد ورود: 54321" });
  await expect.element(field("کد تأیید")).toHaveValue("۵۴۳۲۱");
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
});

test("digits that she corrects in the middle stand where she types them", async () => {
  installServer();
  render(<OnboardingAccountStep />);
  await button("ورود با شماره موبایل").click();
  const phone = field("شماره موبایلت");
  await phone.fill("۰۹۱۲۳۴۵۶۷۸۹");
  (phone.element() as HTMLInputElement).setSelectionRange(3, 5);
  await userEvent.keyboard("55");
  await expect.element(phone).toHaveValue("۰۹۱۵۵۴۵۶۷۸۹");
});

test("what is found after the step was left doesn't lead back to it", async () => {
  const { server, history, rerender } = await openCodeView();
  let answer = (_: object) => {};
  server.answer("GET /backup/status", () => new Promise<object>((resolve) => (answer = resolve)));
  const status = vi.spyOn(cloudBackupService, "status");
  onTestFinished(() => status.mockRestore());
  await button("تأیید").click();
  await until(() => expect(server.bodiesOf("GET /backup/status")).toHaveLength(1));
  rerender(null);
  answer({ latest: null, backups: [] });
  expect(await status.mock.results[0]?.value).toMatchObject({ ok: true });
  expect(history).toEqual(["/onboarding/account"]);
});

test("a new phone is offered the fuller backup, and may begin anew", async () => {
  const { server, history } = await openCodeView();
  const full = {
    backupId: "full",
    committedAt: "2026-10-05T08:00:00.000Z",
    entityCounts: { students: 30, attendance: 300, exams: 0, dailyNotes: 5 },
    pinned: true,
  };
  const latest = { backupId: "latest", committedAt: "2026-11-05T08:00:00.000Z" };
  server.answer("GET /backup/status", () => ({ latest, backups: [latest, full] }));
  await button("تأیید").click();
  await expect.element(page.getByText("یک نسخه‌ی پشتیبان از ۱۳ مهر ۱۴۰۵ روی سرور داری.")).toBeVisible();
  const chips = page.getByRole("listitem").elements();
  expect(chips.map((chip) => chip.textContent)).toEqual(["۳۰۰ حضور و غیاب", "۳۰ دانش‌آموز"]);
  server.refuse("POST /backup/download-url", 404, { code: "backup_not_found" });
  await button("بازگرداندن اطلاعات").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("بازیابی ناموفق بود.");
  expect(server.bodiesOf("POST /backup/download-url")).toEqual([{ backupId: "full" }]);
  await button("نه، از نو شروع می‌کنم").click();
  expect(history.at(-1)).toBe("/onboarding/teacher");
});

test("records that can't be fetched say why, also when she comes back later, and hold nobody up", async () => {
  const server = installServer();
  await repositories.appSettings.ensureSettings();
  await repositories.appSettings.patch({ phone: "09123456789", deviceToken: "token" });
  await acknowledgeNotice(db);
  server.answer("GET /sync/status", () => ({
    hasServerData: true,
    counts: { classrooms: 2, students: 57 },
    lastSeq: 900,
    withdrawn: false,
  }));
  server.refuse("POST /sync/initial-done", 403, { code: "sync_not_enabled" });
  const { hook, history } = memoryLocation({ path: "/onboarding/account", record: true });
  render(
    <Router hook={hook}>
      <OnboardingAccountStep />
    </Router>,
  );
  await until(() => expect.element(page.getByText("حسابت ۲ کلاس، ۵۷ دانش‌آموز دارد.")).toBeVisible());
  await until(() =>
    expect.element(page.getByText("همگام‌سازی هنوز برای حساب تو باز نشده است.")).toBeVisible(),
  );
  await expect.element(page.getByText("403 sync_not_enabled")).toBeVisible();
  await button("فعلاً بدون اطلاعات حساب ادامه می‌دهم").click();
  expect(history.at(-1)).toBe("/onboarding/teacher");
});
