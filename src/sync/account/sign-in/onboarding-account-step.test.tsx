import { expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { authService } from "@/shell/server/auth-service";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { OnboardingAccountStep } from "./onboarding-account-step";

freshDatabase();

const button = (name: string) => page.getByRole("button", { name, exact: true });
const field = (name: string) => page.getByRole("textbox", { name });

async function openCodeView() {
  const server = installServer();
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

test("a refused code can be corrected, and a right one leads on", async () => {
  const { server, history } = await openCodeView();
  server.refuse("POST /auth/otp/verify", 400, { code: "otp_invalid", attemptsRemaining: 2 });
  await button("تأیید").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("کد واردشده درست نیست. ۲ تلاش مانده.");

  server.answer("POST /auth/otp/verify", ({ body }) => ({ phone: body.phone, action: "bound" }));
  await field("کد تأیید").fill("54321");
  await button("تأیید").click();
  await expect.poll(() => history.at(-1)).toBe("/onboarding/teacher");
  expect(server.bodiesOf("POST /auth/otp/verify")).toMatchObject([
    { phone: "09123456789", code: "12345" },
    { phone: "09123456789", code: "54321" },
  ]);
});

test("an answer that comes after the step was left doesn't lead back to it", async () => {
  const { server, history, rerender } = await openCodeView();
  let answer = (_: object) => {};
  server.answer("POST /auth/otp/verify", () => new Promise<object>((resolve) => (answer = resolve)));
  const verifyCode = vi.spyOn(authService, "verifyCode");
  onTestFinished(() => verifyCode.mockRestore());
  await button("تأیید").click();
  await expect.poll(() => server.bodiesOf("POST /auth/otp/verify")).toHaveLength(1);
  rerender(null);
  answer({ phone: "09123456789", action: "bound" });
  expect(await verifyCode.mock.results[0]?.value).toMatchObject({ ok: true });
  expect(history).toEqual(["/onboarding/account"]);
});
