import { randomInt } from "node:crypto";
import type { Page } from "@playwright/test";
import { Connection } from "./connection";
import { expect, sentCodes, test } from "./journey";
import { press, setUpThirdGrade } from "./wizard";

const status = (page: Page, name: string) =>
  page
    .getByRole("main")
    .getByRole("listitem")
    .filter({ hasText: name })
    .getByRole("button", { name: /(حاضر|غایب|تأخیر)$/ });

/** Does something that is sent, and waits until it has gone up. */
async function send({ calls }: Connection, record: () => Promise<void>) {
  const pushes = () => calls.filter((call) => call === "POST /api/v1/sync/push").length;
  const before = pushes();
  await record();
  await expect.poll(pushes).toBeGreaterThan(before);
}

test("a phone and a computer show each other's records, whatever the network does in between", async ({
  browser,
  connection,
  page: phone,
  server,
}) => {
  const number = `09${String(randomInt(1_000_000_000)).padStart(9, "0")}`;
  const signIn = (page: Page) => async () => {
    await press(page, "ورود با شماره موبایل");
    await page.getByRole("textbox", { name: "شماره موبایلت" }).fill(number);
    await page.getByRole("checkbox").click();
    await press(page, "ارسال کد");
    const code = page.getByRole("textbox", { name: "کد تأیید" });
    await code.waitFor();
    await code.fill((await sentCodes(server)).findLast((sms) => sms.phone === number)?.code ?? "");
    await press(page, "تأیید");
  };

  await phone.goto("/");
  await setUpThirdGrade(
    phone,
    [
      ["مریم", "نادری"],
      ["رضا", "موسوی"],
    ],
    signIn(phone),
  );
  await press(phone, "شروع استفاده از دورویک معلم");
  await expect.poll(() => connection.calls).toContain("POST /api/v1/sync/initial-done");

  // On the computer she only passes through the setup: the class from there makes room for her own.
  const office = await Connection.open(server.address);
  office.renew();
  const computer = await (await browser.newContext({ baseURL: office.address })).newPage();
  await computer.goto("/");
  await setUpThirdGrade(computer, [], signIn(computer));
  await press(computer, "شروع استفاده از دورویک معلم");
  await expect.poll(() => office.calls.some((call) => call.startsWith("GET /api/v1/sync/pull"))).toBe(true);
  await computer.goto("/attendance/today");
  await expect(status(computer, "رضا موسوی")).toHaveText("حاضر");

  // What the phone sends arrives, but no answer comes back to it.
  connection.fail("drop answer", "/api/v1/sync/");
  await phone.goto("/attendance/today");
  await status(phone, "رضا موسوی").click();
  await send(connection, () => press(phone, "ثبت حضور و غیاب"));
  await computer.reload();
  await expect(status(computer, "رضا موسوی")).toHaveText("غایب");
  await send(office, () => status(computer, "مریم نادری").click());

  connection.recover();
  await phone.reload();
  await expect(status(phone, "مریم نادری")).toHaveText("غایب");
  await phone.goto("/settings#sync-status");
  await expect(phone.getByText("همه‌چیز همگام است")).toBeVisible();
  await expect(phone.getByText("تغییرهای در صف: ۰")).toBeVisible();
  office.close();
});
