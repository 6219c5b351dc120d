import { afterEach, expect, test, vi } from "vitest";
import { deviceService } from "@/shell/server/device-service";
import { APP_VERSION } from "@/shell/server/installed-version";
import { db } from "@/store/core/db";
import { isReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { until } from "@/testing/until";
import { startApplication } from "./start-application";

freshDatabase();

const root = document.documentElement;
const settings = repositories.appSettings;

// A start's last work may outlast its test: it must not add a settings row to the next one's database.
deviceService.register = async () => null;

afterEach(() => {
  vi.restoreAllMocks();
  root.classList.remove("dark");
  localStorage.clear();
});

test("the first page finds the subjects and the stored appearance, and the installed version is noted after it", async () => {
  await settings.create({ theme: "dark", fontScale: 1.2, appVersion: "1.0.0" });
  await startApplication();
  expect(await db.subjects.count()).toBe(285);
  expect(root.classList.contains("dark")).toBe(true);
  expect(localStorage.getItem("theme")).toBe("dark");
  expect(root.style.getPropertyValue("--font-scale")).toBe("1.2");
  await until(async () => expect((await settings.getSettings())?.appVersion).toBe(APP_VERSION));
});

test("what a wiped device kept is in place before the first page", async () => {
  localStorage.setItem("dorvik.device.carry", JSON.stringify({ theme: "dark", look: "soft" }));
  await startApplication();
  expect(root.classList.contains("dark")).toBe(true);
  expect(root.dataset.look).toBe("soft");
});

test("a withdrawn account can only be read, whatever else fails at the start", async () => {
  const { id } = await settings.create({});
  await db.appSettings.update(id, { syncWithdrawn: true });
  const complaint = vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(db.subjects, "toCollection").mockImplementation(() => {
    throw new Error("no answer");
  });
  await startApplication();
  expect(isReadOnlyMode(db.name)).toBe(true);
  expect(complaint).toHaveBeenCalledWith("App initialization failed", expect.any(Error));
});
