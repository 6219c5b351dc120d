import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { runInWorker } from "@/platform/run-in-worker";
import { LocalDatabase } from "@/store/core/db";
import type { AppSettings } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { breakBrowserStorage } from "@/testing/fake-browser";
import { installPhone } from "@/testing/fake-phone";
import { applyDeviceCarry } from "./device-carry";
import { listenForDeviceWipe } from "./device-channel";
import { wipeDevice } from "./wipe-device";

freshDatabase();

const CARRY_KEY = "dorvik.device.carry";
const settings = repositories.appSettings;
const openDatabases: LocalDatabase[] = [];

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  onTestFinished(async () => {
    for (const database of openDatabases.splice(0)) await database.delete();
  });
});

/** A device of its own, which the test may wipe. */
async function deviceDatabase(): Promise<LocalDatabase> {
  const database = new LocalDatabase("wiped-device");
  openDatabases.push(database);
  await database.open();
  const row = {
    id: "s",
    look: "soft",
    fontScale: 1.2,
    phone: "09120000000",
    apiEndpoints: ["https://a.example"],
  };
  await database.appSettings.put(row as AppSettings);
  return database;
}

test("everything goes but the theme, the answered offer and what is carried to the next start", async () => {
  const database = await deviceDatabase();
  const { files } = installPhone();
  const bytes = new Uint8Array(1);
  files.set("data/asset-cache/a", bytes);
  files.set("cache/exports/b", bytes);
  files.set("documents/Dorvik/report.pdf", bytes);
  for (const name of ["dv-shell-1", "dv-media-v1"]) await caches.open(name);
  onTestFinished(async () => void (await caches.delete("dv-shell-1")));
  for (const key of ["theme", "dorvik-font-scale-offer-answered", "crash_queue", "draft"]) {
    localStorage.setItem(key, "1");
  }
  sessionStorage.setItem("draft", "1");
  const announce = vi.fn();

  const result = await wipeDevice({ database, announce });
  const report = { db: "deleted", localRemoved: 2, caches: 1, fileDirs: 2 };
  expect(result).toEqual({ ok: true, report });
  expect(announce).toHaveBeenCalledOnce();
  expect((await indexedDB.databases()).map(({ name }) => name)).not.toContain("wiped-device");
  expect(Object.keys(localStorage).sort()).toEqual(
    ["dorvik-font-scale-offer-answered", CARRY_KEY, "theme"].sort(),
  );
  expect(sessionStorage.length).toBe(0);
  expect(await caches.keys()).toEqual(["dv-shell-1"]);
  expect([...files.keys()]).toEqual(["documents/Dorvik/report.pdf"]);

  expect(await applyDeviceCarry()).toBe(true);
  const row = await settings.getSettings();
  expect(row).toMatchObject({ look: "soft", fontScale: 1.2, appVersion: "1.0.0", theme: "system" });
  expect(row).not.toHaveProperty("phone");
  expect(await applyDeviceCarry()).toBe(false);
});

test("another tab lets go of the database at once", async () => {
  const database = await deviceDatabase();
  const other = new LocalDatabase(database.name);
  const closed = vi.fn();
  other.onClosed(closed);
  await other.open();
  expect(await wipeDevice({ database, announce: () => {} })).toMatchObject({ ok: true });
  expect(closed).toHaveBeenCalledOnce();
});

test("a tab that hears of the wipe forgets what only it has kept, and starts afresh", async () => {
  sessionStorage.setItem("draft", "1");
  const startAfresh = vi.fn();
  const otherTab = new BroadcastChannel("dorvik-device");
  onTestFinished(listenForDeviceWipe(startAfresh));
  onTestFinished(() => otherTab.close());
  otherTab.postMessage({ type: "wiped" });
  await expect.poll(() => startAfresh).toHaveBeenCalledOnce();
  expect(sessionStorage.length).toBe(0);
});

test("while something holds the database, nothing else is touched", async () => {
  vi.spyOn(console, "warn").mockReturnValueOnce();
  const database = await deviceDatabase();
  localStorage.setItem("draft", "1");
  const holder = await new Promise<IDBDatabase>((resolve) => {
    const request = indexedDB.open(database.name);
    request.onsuccess = () => resolve(request.result);
  });
  const announce = vi.fn();
  expect(await wipeDevice({ database, announce, timeLimitMs: 50 })).toEqual({
    ok: false,
    error: "db_blocked",
  });
  holder.close();
  expect(localStorage.getItem("draft")).toBe("1");
  expect(announce).not.toHaveBeenCalled();
});

test("the database is deleted only once a running worker has answered", async () => {
  const database = await deviceDatabase();
  const code = new Blob(["onmessage = () => setTimeout(postMessage, 200, 1)"], { type: "text/javascript" });
  const steps: string[] = [];
  const start = () => new Worker(URL.createObjectURL(code));
  void runInWorker(start, "pack").then(() => steps.push("answered"));
  const deleteDatabase = async () => void steps.push("deleted");
  await wipeDevice({ database, deleteDatabase, announce: () => {} });
  expect(steps).toEqual(["answered", "deleted"]);
});

test("a database that can't be deleted is emptied", async () => {
  const database = await deviceDatabase();
  const deleteDatabase = () => Promise.reject(new Error("refused"));
  expect(await wipeDevice({ database, deleteDatabase, announce: () => {} })).toMatchObject({
    ok: true,
    report: { db: "cleared" },
  });
  await database.open();
  expect(await database.appSettings.count()).toBe(0);
});

test("a damaged carry changes nothing and is gone afterwards", async () => {
  await settings.create({ theme: "dark" });
  localStorage.setItem(CARRY_KEY, "{");
  expect(await applyDeviceCarry()).toBe(true);
  expect((await settings.getSettings())?.theme).toBe("dark");
  expect(localStorage.getItem(CARRY_KEY)).toBeNull();
});

test("a carry that couldn't be stored waits for the next start", async () => {
  localStorage.setItem(CARRY_KEY, JSON.stringify({ theme: "dark" }));
  vi.spyOn(settings, "patch").mockRejectedValueOnce(new Error("disk"));
  expect(await applyDeviceCarry()).toBe(false);
  expect(await applyDeviceCarry()).toBe(true);
  breakBrowserStorage("blocked");
  expect(await applyDeviceCarry()).toBe(false);
});
