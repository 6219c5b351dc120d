import { beforeEach, expect, test, vi } from "vitest";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { breakBrowserStorage } from "@/testing/fake-browser";
import { installPhone } from "@/testing/fake-phone";
import { installServer } from "@/testing/fake-server";
import { APP_VERSION, APP_VERSION_CODE } from "./installed-version";
import { postUpdateKnownCode, versionService } from "./version-service";

freshDatabase();
beforeEach(() => localStorage.clear());

test.each([
  [
    { latest: 41, minSupported: null },
    { hasUpdate: true, isObsolete: false },
  ],
  [
    { latest: 41, minSupported: 41 },
    { hasUpdate: true, isObsolete: true },
  ],
  [
    { latest: 40, minSupported: 40 },
    { hasUpdate: false, isObsolete: false },
  ],
  [{ latest: null, minSupported: 41 }, null],
  [{}, null],
  [
    { latest: 41, minSupported: "none" },
    { hasUpdate: true, isObsolete: false },
  ],
])("of the release %j the installed version %j", async (release, expected) => {
  const server = installServer();
  server.answer("GET /app/version", () => release);
  const [result, shared] = await Promise.all([versionService.check(), versionService.check()]);
  expect(result).toEqual(expected && expect.objectContaining({ installed: APP_VERSION_CODE, ...expected }));
  expect(shared).toBe(result);
  expect(server.calls).toHaveLength(1);
});

test("a check notes the installed version's name", async () => {
  await repositories.appSettings.ensureSettings({ appVersion: "1.0.0" });
  installServer().answer("GET /app/version", () => ({ latest: 40 }));
  await versionService.check();
  await expect.poll(() => repositories.appSettings.getSettings()).toMatchObject({ appVersion: APP_VERSION });
});

test("a phone that doesn't know its version asks for none, and a refusal is no answer", async () => {
  const server = installServer();
  server.refuse("GET /app/version", 500, { code: "internal_error" });
  expect(await versionService.check()).toBeNull();
  installPhone().plugins.App.getInfo.mockResolvedValue({ name: "", id: "", build: "dev", version: "2" });
  expect(await versionService.check()).toBeNull();
  expect(server.calls).toHaveLength(1);
});

test("a build that was put aside stays so for a day, a newer one doesn't", () => {
  const hour = 3_600_000;
  versionService.dismiss(41, 100 * hour);
  const isDismissed = (latest: number, at: number) => versionService.isDismissed(latest, at * hour);
  expect([isDismissed(41, 123), isDismissed(42, 123)]).toEqual([true, false]);
  expect([isDismissed(41, 124), isDismissed(41, 99)]).toEqual([false, false]);
});

test("the first start after an update is noticed once", () => {
  expect([null, 40, 40, 41, 41].map(postUpdateKnownCode)).toEqual([false, false, false, true, false]);
  breakBrowserStorage("blocked");
  expect(postUpdateKnownCode(42)).toBe(false);
});

test.each([
  [null, true],
  [39, false],
  [40, true],
  [42, true],
  [43, false],
])("a notice to the builds 40 to 42 applies to %s: %s", (installed, applies) => {
  const bounds = { minVersion: 40, maxVersion: 42 };
  expect(versionService.messageAppliesToInstalled(installed, bounds)).toBe(applies);
  const everybody = { minVersion: null, maxVersion: null };
  expect(versionService.messageAppliesToInstalled(installed, everybody)).toBe(true);
});

test.each([
  ["https://dorvik.example:8443/files/a.apk?x=1", "https://dorvik.example:8443/#download"],
  ["bazaar://details?id=a", "bazaar://details?id=a"],
  ["javascript:alert(1)", undefined],
  ["data:text/html,x", undefined],
  ["/files/a.apk", undefined],
])("the download address %s opens %s", async (url, expected) => {
  const opened = vi.spyOn(window, "open").mockReturnValue(null);
  await versionService.openDownload(url);
  expect(opened.mock.calls.map(([page]) => page)).toEqual(expected ? [expected] : []);
  opened.mockClear();

  const { DorvikStore, Browser } = installPhone().plugins;
  await versionService.openDownload(url);
  expect(DorvikStore.openInBrowser.mock.calls).toEqual(expected ? [[{ url: expected }]] : []);
  expect(Browser.open).not.toHaveBeenCalled();
  DorvikStore.openInBrowser.mockRejectedValue(new Error("no browser"));
  await versionService.openDownload(url);
  expect(Browser.open.mock.calls).toEqual(expected ? [[{ url: expected }]] : []);
  expect(opened).not.toHaveBeenCalled();
  opened.mockRestore();
});
