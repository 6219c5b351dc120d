import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { SettingsPage } from "./settings-page";

freshDatabase();

test("theme, look and font scale change at once and are stored", async () => {
  await repositories.appSettings.ensureSettings({ theme: "light" });
  render(<SettingsPage />);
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
