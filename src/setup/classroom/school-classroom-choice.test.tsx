import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { useOnboardingStore } from "@/shell/classroom/onboarding-store";
import { db } from "@/store/core/db";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { SchoolClassroomChoice } from "./school-classroom-choice";

freshDatabase();

test("a setup that can't be stored says so until the sheet opens anew, then leads home", async () => {
  installServer();
  const { id } = await repositories.appSettings.ensureSettings();
  await repositories.appSettings.update({ id, phone: "09120000000" });
  useOnboardingStore.getState().setTeacher({ fullName: "سارا کریمی", sex: "female", sexConfirmed: true });
  const { hook, history } = memoryLocation({ path: "/onboarding/classroom", record: true });
  render(
    <Router hook={hook}>
      <SchoolClassroomChoice />
    </Router>,
  );
  const open = page.getByRole("button", { name: "کلاسم را از مدرسه می‌گیرم" });
  const finish = page.getByRole("button", { name: "ادامه، بدون ساخت کلاس" });
  const alert = page.getByRole("alert");

  setReadOnlyMode(db.name, true);
  await open.click();
  await finish.click();
  await expect.element(alert).toHaveTextContent("ذخیره‌ی اطلاعات ناموفق بود — دوباره تلاش کن");
  await page.getByRole("button", { name: "برگشت" }).click();
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();

  setReadOnlyMode(db.name, false);
  await open.click();
  await expect.element(finish).toBeVisible();
  await expect.element(alert).not.toBeInTheDocument();
  await finish.click();
  await expect.poll(() => history).toEqual(["/home"]);
  expect(await repositories.teacher.getCurrent()).toMatchObject({ fullName: "سارا کریمی" });
});
