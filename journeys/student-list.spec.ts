import { readFile } from "node:fs/promises";
import { expect, test } from "./journey";
import { untilShellIsKept } from "./kept-shell";

test.use({ serviceWorkers: "allow" });

const HEADER =
  "کلاس\tنام\tنام خانوادگی\tکد ملی\tشماره دانش‌آموزی\tتاریخ تولد (شمسی)\tنام ولی\tشماره ولی\tنیاز ویژه\tوضعیت خانوادگی";

const FIRST_NAMES = ["زهرا", "علی", "فاطمه", "رضا", "مریم", "حسین", "نرگس", "سجاد"];
const LAST_NAMES = ["احمدی", "کریمی", "محمدی", "موسوی", "وحیدی"];

/** 40 students, as an office's spreadsheet saves "Unicode text". The phones have lost their zeros there. */
function officeList(): Buffer {
  const names = LAST_NAMES.flatMap((lastName) => FIRST_NAMES.map((firstName) => `${firstName}\t${lastName}`));
  const lines = names.map(
    (name, place) =>
      `چهارم الف\t${name}\t\t${place + 1}\t1394/${(place % 12) + 1}/5\tرضا\t${9120000000 + place}\t\t`,
  );
  return Buffer.from(`\uFEFF${[HEADER, ...lines].join("\r\n")}\r\n`, "utf16le");
}

test("a class list from the office's spreadsheet is taken in, searched and given out again without a network", async ({
  page,
  context,
  connection,
  seeder,
}) => {
  await seeder.evaluate(({ seedClassroom }) => seedClassroom({ name: "چهارم الف" }));
  await page.goto("/home");
  await untilShellIsKept(page);
  connection.fail("refuse", "/");

  await page.goto("/students");
  await page.getByRole("button", { name: "فهرست دانش‌آموزان" }).click();
  await page.locator("input[type=file]").setInputFiles({
    name: "class.txt",
    mimeType: "text/plain",
    buffer: officeList(),
  });
  await expect(page.getByText("۴۰ ردیف؛ ۰ تکراری (رد می‌شود).")).toBeVisible();
  await page.getByRole("button", { name: "افزودن به کلاس «چهارم الف»" }).click();
  await expect(page.getByText("۴۰ افزوده، ۰ تکراری رد شد، ۰ خطا")).toBeVisible();

  await page.close();
  const next = await context.newPage();
  await next.goto("/students");
  await expect(next.getByRole("heading", { name: "دانش‌آموزان (۴۰)" })).toBeVisible();
  const students = next.getByRole("main").getByRole("listitem");
  await next.getByRole("textbox", { name: "جستجو" }).fill("۰۹۱۲۰۰۰۰۰۰۷");
  await expect(students).toHaveText(["۱سجاد احمدی۰۹۱۲۰۰۰۰۰۰۷"]);

  await next.getByRole("button", { name: "فهرست دانش‌آموزان" }).click();
  const download = next.waitForEvent("download");
  await next.getByRole("button", { name: "ذخیره در گوشی" }).click();
  const file = await readFile(await (await download).path(), "utf8");
  await expect(next.getByText("خروجی گرفته شد.")).toBeVisible();
  expect(file.split("\r\n")).toHaveLength(42);
  expect(file).toContain("چهارم الف,سجاد,احمدی,,8,1394/08/05,رضا,09120000007,,\r\n");
});

test("adding students leaves the list once in the history", async ({ page, seeder }) => {
  await seeder.evaluate(({ seedClassroom }) => seedClassroom());
  await page.goto("/home");
  await page.getByRole("link", { name: "کلاس", exact: true }).click();
  for (const name of ["سارا", "مینا", "زهرا"]) {
    await page.getByRole("link", { name: "افزودن دانش‌آموز" }).first().click();
    await page.getByRole("textbox", { name: "نام", exact: true }).fill(name);
    await page.getByRole("textbox", { name: "نام خانوادگی" }).fill("کریمی");
    await page.getByRole("button", { name: "افزودن دانش‌آموز" }).click();
    await expect(page.getByText(`${name} کریمی`)).toBeVisible();
  }
  await page.goBack();
  await expect(page).toHaveURL(/\/home$/);
});
