import { readdir, readFile } from "node:fs/promises";
import type { Locator, Request } from "@playwright/test";
import { expect, sentCodes, test } from "./journey";
import { tabTo } from "./keyboard";
import { choose, press, setUpThirdGrade } from "./wizard";

test("a primary teacher comes from a fresh browser to a class, and an abandoned wizard has written nothing", async ({
  page,
  seeder,
}) => {
  await page.goto("/api/v1/health");
  await page.goto("/");
  await setUpThirdGrade(page, [["مریم", "نادری"]]);
  for (const table of ["teachers", "classrooms", "weeklySchedules", "students"] as const)
    expect(await seeder.evaluate(({ readTable }, name) => readTable(name), table)).toEqual([]);
  await page.reload();
  await press(page, "شروع استفاده از دورویک معلم");
  await expect(page).toHaveURL(/\/onboarding$/);

  // The names that were typed before the reload are there again.
  await setUpThirdGrade(page);
  await press(page, "شروع استفاده از دورویک معلم");
  await expect(page).toHaveURL(/\/home$/);
  expect(await seeder.evaluate(({ readTable }) => readTable("students"))).toMatchObject([
    { lastName: "نادری" },
  ]);

  // The way back leads past the finished steps, also after another classroom.
  await page.goBack();
  await expect(page).toHaveURL(/\/health$/);
  await page.goto("/settings");
  await press(page, "افزودن کلاس");
  await page.getByRole("textbox", { name: "نام کلاس" }).fill("کوشا");
  await press(page, "پنجم");
  await press(page, "ادامه");
  await page.getByRole("heading", { name: "برنامه هفتگی تنظیم شد" }).waitFor();
  await press(page, "ادامه");
  await press(page, "ادامه");
  await press(page, "افزودن کلاس");
  await expect(page).toHaveURL(/\/home\/?$/);
  await page.goBack();
  await expect(page).toHaveURL(/\/settings$/);
});

test("without a mouse every step goes on with its first field, and so does the home page", async ({
  page,
}) => {
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  const field = (name: string) => page.getByRole("textbox", { name, exact: true });
  async function pressKey(name: string) {
    await tabTo(page, button(name));
    await page.keyboard.press("Enter");
  }
  async function goOnTo(first: Locator) {
    await first.waitFor();
    await page.keyboard.press("Tab");
    await expect(first).toBeFocused();
  }
  await page.goto("/");
  await pressKey("شروع راه‌اندازی");
  await goOnTo(button("ورود با شماره موبایل"));
  await page.keyboard.press("Enter");
  await goOnTo(field("شماره موبایلت"));
  await tabTo(page, page.getByText("بازگشت"));
  await page.keyboard.press("Enter");
  await pressKey("فعلاً بدون حساب ادامه می‌دهم");
  await goOnTo(field("نام و نام خانوادگی"));
  await page.keyboard.type("سارا کریمی");
  await tabTo(page, page.getByRole("radio", { name: "خانم" }));
  await page.keyboard.press("Space");
  await pressKey("ادامه");
  await goOnTo(field("نام کلاس"));
  await pressKey("سوم");
  await pressKey("ادامه");
  await goOnTo(page.getByRole("switch"));
  await pressKey("ادامه");
  await goOnTo(field("نام"));
  await pressKey("ادامه");
  await goOnTo(button("شروع استفاده از دورویک معلم"));
  await page.keyboard.press("Enter");
  await goOnTo(button("پیام‌ها"));
});

test("a server that was renewed while she typed takes no step of the setup away", async ({
  page,
  connection,
}) => {
  const onTheWay = new Set<Request>();
  page.on("request", (request) => onTheWay.add(request));
  page.on("requestfinished", (request) => onTheWay.delete(request));
  page.on("requestfailed", (request) => onTheWay.delete(request));
  const lastStep = await scriptWith("شروع استفاده از دورویک معلم");
  await page.goto("/");
  await expect.poll(() => connection.calls).toContain(`GET /assets/${lastStep}`);
  await expect.poll(() => onTheWay.size).toBe(0);
  connection.fail("refuse", "/assets/");
  await setUpThirdGrade(page, [["مریم", "نادری"]]);
  await press(page, "شروع استفاده از دورویک معلم");
  await expect(page).toHaveURL(/\/home$/);
});

test("a secondary teacher signs in, chooses the own subjects and fills in the own lessons", async ({
  page,
  server,
}) => {
  await page.goto("/");
  await press(page, "شروع راه‌اندازی");
  await press(page, "ورود با شماره موبایل");
  await page.getByRole("textbox", { name: "شماره موبایلت" }).fill("۰۹۱۲۳۴۵۰۰۰۱");
  await page.getByRole("checkbox").check();
  await press(page, "ارسال کد");
  const codeField = page.getByRole("textbox", { name: "کد تأیید" });
  await codeField.waitFor();
  const sent = (await sentCodes(server)).filter(({ phone }) => phone === "09123450001").at(-1);
  await codeField.fill(sent?.code ?? "");
  await press(page, "تأیید");

  await page.getByRole("textbox", { name: "نام و نام خانوادگی" }).fill("رضا احمدی");
  await choose(page, "آقا");
  await press(page, "ادامه");
  await press(page, "دهم");
  await press(page, "ادامه");
  await expect(page.getByText("رشته را انتخاب کن", { exact: true })).toBeVisible();
  await choose(page, "ریاضی و فیزیک");
  await page.getByRole("button", { name: /^فیزیک/ }).click();
  await press(page, "ادامه");
  await page.getByRole("button", { name: /^شنبه، زنگ ۱/ }).click();
  await page.getByRole("dialog").getByText("فیزیک").click();
  await press(page, "ادامه");
  await press(page, "ادامه");
  await expect(page.getByText("اطلاعات دبیر")).toBeVisible();
  await press(page, "شروع استفاده از دورویک معلم");
  await expect(page).toHaveURL(/\/home$/);
  await page.goto("/schedule");
  await expect(page.getByText("فیزیک").first()).toBeVisible();
});

test("a reload in the middle of adding a classroom leaves the classroom in use as it is", async ({
  page,
  seeder,
}) => {
  await seeder.evaluate(({ seedClassroom }) => seedClassroom({ name: "پنجم الف" }));
  await page.goto("/onboarding/classroom");
  await press(page, "پنجم");
  await page.reload();
  await page.goto("/onboarding");
  await setUpThirdGrade(page);
  await press(page, "شروع استفاده از دورویک معلم");
  await expect(page).toHaveURL(/\/home$/);
  const classrooms = await seeder.evaluate(({ readTable }) => readTable("classrooms"));
  expect(classrooms).toHaveLength(2);
  expect(classrooms).toContainEqual(expect.objectContaining({ name: "پنجم الف", grade: 5 }));
});

async function scriptWith(text: string): Promise<string | undefined> {
  const folder = "dist/web/assets";
  for (const file of await readdir(folder))
    if (file.endsWith(".js") && (await readFile(`${folder}/${file}`, "utf8")).includes(text)) return file;
}
