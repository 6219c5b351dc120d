import { expect, onTestFinished, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { SettingsPage } from "./settings-page";

freshDatabase();

test("theme, look and font scale change at once and are stored", async () => {
  await repositories.appSettings.ensureSettings({ theme: "light" });
  render(<SettingsPage />);
  await page.getByRole("tab", { name: "برنامه" }).click();
  const press = (name: string) => page.getByRole("button", { name }).click();
  await press("تاریک");
  await press("نرم");
  await press("کمی بزرگ‌تر");

  const root = document.documentElement;
  expect(root.classList.contains("dark")).toBe(true);
  expect(root.dataset.look).toBe("soft");
  expect(root.style.getPropertyValue("--font-scale")).toBe("1.1");
  await expect
    .poll(() => repositories.appSettings.getSettings())
    .toMatchObject({ theme: "dark", look: "soft", fontScale: 1.1 });
  await press("روشن");
  await press("معمولی");
});

test("a setting is found by another word for it, typed on any keyboard", async () => {
  await repositories.appSettings.ensureSettings();
  render(<SettingsPage />);
  const search = page.getByLabelText("جست‌وجو در تنظیمات");
  await search.fill("كلاس تازه");
  await expect.element(page.getByRole("button", { name: /کلاس‌های من/ })).toBeVisible();
  await search.fill("حالت شب");
  await page.getByRole("button", { name: /ظاهر برنامه/ }).click();
  await expect.element(page.getByRole("tab", { name: "برنامه" })).toHaveAttribute("aria-selected", "true");
  await expect.element(page.getByRole("button", { name: "تاریک" })).toBeInViewport();
});

test("the consent to send students' data can be taken back", async () => {
  await repositories.appSettings.ensureSettings({ aiSensitiveDataConsent: true });
  render(<SettingsPage />);
  await page.getByRole("tab", { name: "داده‌های من" }).click();
  const consent = page.getByRole("switch", { name: "استفاده هوش مصنوعی از اطلاعات حساس" });
  await expect.element(consent).toBeChecked();
  await consent.click();
  await expect.element(consent).not.toBeChecked();
  expect(await repositories.appSettings.getSettings()).toMatchObject({ aiSensitiveDataConsent: false });
});

test("an address leads to its section, and the keys lead from tab to tab", async () => {
  await repositories.appSettings.ensureSettings({ examAlertsEnabled: false });
  history.replaceState(null, "", "#alerts");
  onTestFinished(() => history.replaceState(null, "", location.pathname + location.search));
  render(<SettingsPage />);
  const tab = (name: string) => page.getByRole("tab", { name });
  await expect.element(tab("برنامه")).toHaveAttribute("aria-selected", "true");
  const exams = page.getByRole("switch", { name: "یادآوری آزمون پایان فصل" });
  await expect.element(exams).toBeInViewport();
  await exams.click();
  await expect.element(exams).toBeChecked();

  tab("برنامه").element().focus();
  await userEvent.keyboard("{Home}{ArrowRight}");
  await expect.element(tab("حساب و کلاس")).toHaveFocus();
  await userEvent.keyboard("{ArrowLeft}");
  await expect.element(tab("محتوا")).toHaveFocus();
});
