import type { Page } from "@playwright/test";
import { Connection } from "./connection";
import { expect, test } from "./journey";
import { newPhoneNumber, press, setUpThirdGrade, signIn } from "./wizard";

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
  const number = newPhoneNumber();
  await phone.goto("/");
  await setUpThirdGrade(
    phone,
    [
      ["مریم", "نادری"],
      ["رضا", "موسوی"],
    ],
    () => signIn(phone, server, number),
  );
  await press(phone, "شروع استفاده از دورویک معلم");
  await expect.poll(() => connection.calls).toContain("POST /api/v1/sync/initial-done");

  // The computer needs no setup: her number brings the class.
  const office = await Connection.open(server.address);
  office.renew();
  const computer = await (await browser.newContext({ baseURL: office.address })).newPage();
  await computer.goto("/");
  await press(computer, "شروع راه‌اندازی");
  await signIn(computer, server, number);
  await computer.waitForURL("/home");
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
