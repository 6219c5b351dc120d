import { afterEach, expect, test, vi } from "vitest";
import { APP_VERSION } from "@/shell/server/installed-version";
import { db } from "@/store/core/db";
import { isReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { startApplication } from "./start-application";

freshDatabase();

const root = document.documentElement;
const settings = repositories.appSettings;

afterEach(() => {
  vi.restoreAllMocks();
  root.classList.remove("dark");
  localStorage.clear();
});

test("the stored appearance is shown and the installed version noted", async () => {
  await settings.create({ theme: "dark", fontScale: 1.2, appVersion: "1.0.0" });
  await startApplication();
  expect(root.classList.contains("dark")).toBe(true);
  expect(localStorage.getItem("theme")).toBe("dark");
  expect(root.style.getPropertyValue("--font-scale")).toBe("1.2");
  expect((await settings.getSettings())?.appVersion).toBe(APP_VERSION);
});

test("a withdrawn account can only be read, whatever else fails at the start", async () => {
  const { id } = await settings.create({});
  await db.appSettings.update(id, { syncWithdrawn: true });
  const complaint = vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(settings, "getSettings").mockRejectedValue(new Error("no answer"));
  await startApplication();
  expect(isReadOnlyMode(db.name)).toBe(true);
  expect(complaint).toHaveBeenCalledWith("App initialization failed", expect.any(Error));
});
