import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, operate, test } from "./journey";
import { newPhoneNumber, press, signIn } from "./wizard";

test("a school's lists become a new teacher's class, follow its corrections, and show the principal what she allows", async ({
  page,
  server,
}) => {
  const number = newPhoneNumber();
  const folder = await mkdtemp(join(tmpdir(), "dorvik-office-"));
  const send = async (students: string) => {
    await writeFile(join(folder, "classes.csv"), "کد کلاس,نام کلاس,پایه\n3A,سوم یاس,۳");
    await writeFile(join(folder, "teachers.csv"), `کد کلاس,موبایل,درس‌ها\n3A,${number},`);
    await writeFile(
      join(folder, "timetable.csv"),
      "کد کلاس,روز,زنگ ۱,زنگ ۲,زنگ ۳,زنگ ۴,زنگ ۵\n3A,شنبه,فارسی,ریاضی,,,",
    );
    const heading = "کد کلاس,شماره دانش‌آموزی,نام,نام خانوادگی";
    await writeFile(join(folder, "students.csv"), `${heading}\n${students}`);
    await operate(
      server,
      "school",
      "--id",
      "yas",
      "--name",
      "دبستان یاس",
      "--year",
      "1405",
      "--folder",
      folder,
    );
  };
  await send("3A,1,زهرا,احمدی\n3A,2,سارا,کریمی");

  await page.goto("/");
  await press(page, "شروع راه‌اندازی");
  await signIn(page, server, number);
  await page.getByRole("textbox", { name: "نام و نام خانوادگی" }).fill("سارا کریمی");
  await press(page, "خانم");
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
  await rm(folder, { recursive: true, force: true });
});
