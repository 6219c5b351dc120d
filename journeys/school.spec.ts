import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "@playwright/test";
import { test as base, expect, operate, type Server } from "./journey";
import { choose, newPhoneNumber, press, signIn } from "./wizard";

/** The office of a school with one class, whose whole-class teacher has this number. `send` hands in its list of students. */
const test = base.extend<{ number: string; send: (students: string) => Promise<string> }>({
  // biome-ignore lint/correctness/noEmptyPattern: the pattern tells the runner which fixtures this one needs
  number: async ({}, use) => use(newPhoneNumber()),
  send: async ({ server, number }, use) => {
    const folder = await mkdtemp(join(tmpdir(), "dorvik-office-"));
    await writeFile(join(folder, "classes.csv"), "کد کلاس,نام کلاس,پایه\n3A,سوم یاس,۳");
    await writeFile(join(folder, "teachers.csv"), `کد کلاس,موبایل,درس‌ها\n3A,${number},`);
    await writeFile(
      join(folder, "timetable.csv"),
      "کد کلاس,روز,زنگ ۱,زنگ ۲,زنگ ۳,زنگ ۴,زنگ ۵\n3A,شنبه,فارسی,ریاضی,,,",
    );
    const school = ["--id", number, "--name", "دبستان یاس", "--year", "1405", "--folder", folder];
    await use(async (students) => {
      await writeFile(join(folder, "students.csv"), `کد کلاس,شماره دانش‌آموزی,نام,نام خانوادگی\n${students}`);
      return operate(server, "school", ...school);
    });
    await rm(folder, { recursive: true, force: true });
  },
});

/** A new teacher takes her class from the school, and shows the principal its figures. */
async function joinSchool(page: Page, server: Server, number: string) {
  await page.goto("/");
  await press(page, "شروع راه‌اندازی");
  await signIn(page, server, number);
  await page.getByRole("textbox", { name: "نام و نام خانوادگی" }).fill("سارا کریمی");
  await choose(page, "خانم");
  await press(page, "ادامه");
  await press(page, "کلاسم را از مدرسه می‌گیرم");
  await press(page, "ادامه، بدون ساخت کلاس");
  await page.getByRole("button", { name: /کلاس «سوم یاس» را به تو داده/ }).click();
  await press(page, "بپذیر و کلاس را بساز");
  await expect(page.getByText("کلاس از طرف «دبستان یاس» آماده است")).toBeVisible();

  const statistics = page.getByRole("switch", { name: "آمار کلاس" });
  await expect(statistics).not.toBeChecked();
  await statistics.click();
  await expect(page.getByText("ثبت شد.", { exact: true })).toBeVisible();
  await expect(statistics).toBeChecked();
}

test("a school's lists become a new teacher's class, follow its corrections, and show the principal what she allows", async ({
  page,
  server,
  number,
  send,
}) => {
  await send("3A,1,زهرا,احمدی\n3A,2,سارا,کریمی");
  await joinSchool(page, server, number);
  await page.getByRole("dialog").getByRole("button", { name: "بستن" }).last().click();

  await send("3A,1,زهرا,احمدی‌نژاد\n3A,2,سارا,کریمی\n3A,3,مریم,نادری");
  await page.reload();
  await page.getByRole("button", { name: /^پیام‌ها — / }).waitFor();
  await page.goto("/students");
  await expect(page.getByText("مریم نادری")).toBeVisible();
  await expect(page.getByText("زهرا احمدی‌نژاد")).toBeVisible();

  await page.goto("/settings#organization");
  await expect(page.getByText("آمار: روشن · ریز: خاموش")).toBeVisible();
  await press(page, "قطع پیوند");
  await page.getByRole("dialog").getByRole("button", { name: "قطع پیوند" }).click();
  await expect(page.getByText("پیوند مدرسه قطع شد").first()).toBeVisible();
});

test("what she withdraws without a network reaches the school later, and no page breaks meanwhile", async ({
  page,
  server,
  connection,
  number,
  send,
}) => {
  await send("3A,1,زهرا,احمدی");
  await joinSchool(page, server, number);
  const seen = async () => /may be seen: .*/.exec(await operate(server, "school", "--id", number))?.[0];
  expect(await seen()).toBe("may be seen: class figures");

  connection.fail("refuse");
  await page.getByRole("switch", { name: "آمار کلاس" }).click();
  await expect(page.getByText(/^اینترنت نیست: با اولین اتصال ثبت می‌شود/)).toBeVisible();
  await page.goto("/settings#organization");
  await expect(page.getByText("سوم یاس").filter({ visible: true }).first()).toBeVisible();
  await page.goto("/students");
  await page.getByText("زهرا احمدی").click();
  await expect(page.getByRole("heading", { name: "زهرا احمدی" })).toBeVisible();
  await expect(page.getByText("خطایی رخ داده است")).toHaveCount(0);

  connection.recover();
  await page.goto("/home");
  await expect.poll(seen).toBe("may be seen: nothing");
});
