import { randomInt } from "node:crypto";
import type { BrowserContext, Page } from "@playwright/test";
import { expect, test as journey, operate, sentCodes } from "./journey";
import { buildScript, openScript } from "./seeder";

type Services = typeof import("./client-services");
type Client = Awaited<ReturnType<typeof openScript<Services>>>;

/** The application's services for signing in, which no screen offers yet, as a device of its own for each context. */
const test = journey.extend<
  { openClient: (context: BrowserContext) => Promise<Client> },
  { services: string }
>({
  // biome-ignore lint/correctness/noEmptyPattern: the pattern tells the runner which fixtures this one needs
  services: [async ({}, use) => use(await buildScript("journeys/client-services.ts")), { scope: "worker" }],
  openClient: ({ services }, use) => use((context) => openScript<Services>(context, services)),
});

/** A number that no earlier run on this server has used. */
const newPhone = () => `09${String(randomInt(1_000_000_000)).padStart(9, "0")}`;

const bell = (page: Page) => page.getByRole("button", { name: /^پیام‌ها/ });

test("a phone number joins two devices, and each can sign the other out", async ({
  browser,
  context,
  server,
  openClient,
}) => {
  const phone = newPhone();
  const signIn = async (client: Client) => {
    await client.evaluate(({ authService }, number) => authService.requestCode(number), phone);
    const code = (await sentCodes(server)).filter((sms) => sms.phone === phone).at(-1)?.code ?? "";
    return client.evaluate(({ authService }, [number, text]) => authService.verifyCode(number, text), [
      phone,
      code,
    ] as const);
  };
  const devicesOf = async (client: Client) => {
    const result = await client.evaluate(({ authService }) => authService.listDevices());
    return result.ok ? result.data.devices : result.error;
  };
  const signOutOther = (client: Client) =>
    client.evaluate(async ({ authService }) => {
      const result = await authService.listDevices();
      const other = result.ok && result.data.devices.find((device) => !device.isCurrent);
      return other && authService.revokeDevice(other.id);
    });

  const first = await openClient(context);
  const otherPhone = await browser.newContext();
  const second = await openClient(otherPhone);
  expect(await signIn(first)).toMatchObject({ ok: true, data: { phone, action: "bound" } });
  expect(await signIn(second)).toMatchObject({ ok: true, data: { phone, action: "recovered" } });
  expect(await devicesOf(first)).toHaveLength(2);

  expect(await signOutOther(first)).toEqual({ ok: true, data: true });
  expect(await devicesOf(second)).toBe("not_registered");
  expect(await devicesOf(first)).toMatchObject([{ isCurrent: true }]);

  await second.evaluate(({ deviceService }) => deviceService.register());
  expect(await signIn(second)).toMatchObject({ ok: true, data: { action: "recovered" } });
  expect(await signOutOther(second)).toEqual({ ok: true, data: true });
  expect(await devicesOf(first)).toBe("not_registered");
  await otherPhone.close();
});

test("a published message rings the bell until it is read", async ({
  page,
  context,
  server,
  seeder,
  openClient,
}) => {
  await seeder.evaluate(({ seedClassroom }) => seedClassroom());
  const client = await openClient(context);
  await client.evaluate(({ deviceService }) => deviceService.ensureRegistered());
  const title = `نشست ${newPhone()}`;
  await operate(server, "message", "--title", title, "--body", "فردا ساعت ده");

  await page.goto("/home");
  await expect(bell(page)).toHaveAccessibleName(/خوانده‌نشده/);
  await bell(page).click();
  await expect(page.getByText(title)).toBeVisible();
  const isTold = page.waitForResponse("**/messages/read", { timeout: 0 });
  await page.getByRole("button", { name: "همه را خوانده‌شده کن" }).click();
  await isTold;

  const isAnswered = page.waitForResponse("**/messages", { timeout: 0 });
  await page.reload();
  const { messages } = await (await isAnswered).json();
  expect(messages).toContainEqual(expect.objectContaining({ title, readAt: expect.any(String) }));
  await expect(bell(page)).toHaveAccessibleName("پیام‌ها");
});

test("an uncaught error reaches the operator without the pupil's name", async ({ page, server, seeder }) => {
  await seeder.evaluate(({ seedClassroom }) => seedClassroom());
  await page.goto("/home");
  await expect(bell(page)).toBeVisible();
  const name = `Failure${newPhone()}`.replace(/\d/g, (digit) => "abcdefghij"[Number(digit)] ?? "");
  // Reports travel once a page has loaded and is idle: this page may still do it, or else the next one does.
  const isSent = page.waitForResponse((response) => response.request().postData()?.includes(name) ?? false, {
    timeout: 0,
  });
  await page.evaluate(async (errorName) => {
    const isCaught = new Promise((resolve) => window.addEventListener("error", () => resolve(null)));
    setTimeout(() => {
      const error = new Error("No marks for «مریم کریمی» 0012345678");
      error.name = errorName;
      throw error;
    });
    await isCaught;
  }, name);
  await page.reload();
  expect((await isSent).status()).toBe(200);
  const reports = await operate(server, "crashes", "--last", "1000");
  expect(reports).toContain(`${name}: No marks for […] [عدد]`);
  expect(reports).not.toContain("مریم");
});

for (const fault of ["refuse", "html 502", "silent", "stall", "drop answer"] as const)
  test(`a call meets "${fault}" on its way, and the next server answers it`, async ({
    context,
    server,
    connection,
    openClient,
  }) => {
    const phone = newPhone();
    await context.clock.install();
    const client = await openClient(context);
    await client.evaluate(
      async ({ repositories, authService }, [number, ...addresses]) => {
        const { id } = await repositories.appSettings.ensureSettings();
        const [apiBaseUrl, ...apiEndpoints] = addresses.map((address) => `${address}/api`);
        await repositories.appSettings.update({ id, apiBaseUrl, apiEndpoints });
        await authService.requestCode(number);
      },
      [phone, connection.address, server.address] as const,
    );
    const code = (await sentCodes(server)).find((sms) => sms.phone === phone)?.code ?? "";

    const path = "/api/v1/auth/otp/verify";
    connection.fail(fault, path);
    const result = client.evaluate(
      ({ authService }, [number, text]) => authService.verifyCode(number, text),
      [phone, code] as const,
    );
    await expect.poll(() => connection.calls).toContain(`POST ${path}`);
    // The client's patience. Where the jump comes too early, the journey only takes that long.
    if (fault === "silent" || fault === "stall") await context.clock.fastForward(15_000);
    expect(await result).toMatchObject({ ok: true, data: { phone, action: "bound" } });
  });
