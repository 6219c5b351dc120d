import { useState } from "react";
import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { useAndroidBack } from "@/shell/controls/back-button";
import { db } from "@/store/core/db";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { installPhone } from "@/testing/fake-phone";
import { render } from "@/testing/render";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { TodayAttendanceSheet } from "./today-attendance-sheet";

freshDatabase();
beforeEach(() => fixClock("2026-11-09T08:00:00+03:30"));

function Host() {
  const [open, setOpen] = useState(false);
  useAndroidBack();
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        باز کردن
      </button>
      <TodayAttendanceSheet open={open} onClose={() => setOpen(false)} onOpen={() => setOpen(true)} />
    </>
  );
}

const opener = page.getByRole("button", { name: "باز کردن" });
const sheet = page.getByRole("dialog", { name: "حضور و غیاب امروز" });
const reason = page.getByRole("dialog", { name: "علت غیبت — علی احمدی" });
const status = sheet.getByRole("button", { name: /^علی احمدی/ });

async function openSheet() {
  const classroom = await seedClassroom();
  await seedStudents(classroom, 1, { firstName: "علی", lastName: "احمدی" });
  render(<Host />);
  await opener.click();
}

test("the reason takes the sheet's place, the marks are still there after it, and saving closes the sheet", async () => {
  await openSheet();
  await expect.element(sheet).toHaveTextContent("دوشنبه ۱۸ آبان ۱۴۰۵");
  await status.click();
  await sheet.getByRole("button", { name: "علت غیبت علی احمدی" }).click();
  await expect.element(reason).toBeVisible();
  await expect.element(sheet).not.toBeInTheDocument();
  await reason.getByRole("button", { name: "غیرموجه" }).click();
  await reason.getByRole("button", { name: "ذخیره" }).click();
  await expect.element(sheet).toHaveTextContent("علت (غیرموجه)");
  await expect.element(reason).not.toBeInTheDocument();

  await sheet.getByRole("button", { name: "ثبت حضور و غیاب" }).click();
  await expect.element(sheet).not.toBeInTheDocument();
  expect(await db.attendance.toArray()).toMatchObject([
    { date: "2026-11-09", status: "absent", excused: false },
  ]);
  await opener.click();
  await expect.element(sheet).toHaveTextContent("✓ تغییرات آنی ذخیره می‌شوند");
});

test("after a reason the list is where she left it, and a new look begins at its top", async () => {
  await seedStudents(await seedClassroom(), 40);
  render(<Host />);
  await opener.click();
  const list = sheet.getByRole("list");
  await expect.element(list).toBeVisible();
  list.element().scrollTop = 900;
  const last = sheet.getByRole("listitem").nth(20);
  await last.getByRole("button").last().click();
  const place = list.element().scrollTop;
  await last.getByRole("button", { name: /^علت غیبت/ }).click();
  const question = page.getByRole("dialog", { name: /^علت غیبت/ });
  await question.getByRole("button", { name: "ذخیره" }).click();
  await expect.element(question).not.toBeInTheDocument();
  expect(place).toBeGreaterThan(500);
  expect(list.element().scrollTop).toBe(place);

  await userEvent.keyboard("{Escape}");
  await expect.element(sheet).not.toBeInTheDocument();
  await opener.click();
  await expect.element(list).toBeVisible();
  expect(list.element().scrollTop).toBe(0);
});

test("unsaved marks outlive the phone's back button, but not the day", async () => {
  const phone = installPhone();
  await openSheet();
  await status.click();
  await phone.tell("backButton", { canGoBack: true });
  await expect.element(sheet).not.toBeInTheDocument();
  await opener.click();
  await expect.element(status).toHaveTextContent("غایب");
  await phone.tell("backButton", { canGoBack: true });
  await expect.element(sheet).not.toBeInTheDocument();

  fixClock("2026-11-10T07:30:00+03:30");
  await opener.click();
  await expect.element(sheet).toHaveTextContent("سه‌شنبه ۱۹ آبان ۱۴۰۵");
  await expect.element(status).toHaveTextContent("حاضر");
});
