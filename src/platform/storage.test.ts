import { beforeEach, expect, test } from "vitest";
import { breakBrowserStorage } from "@/testing/fake-browser";
import { browserStorage, onBrowserStorageChange } from "./storage";

beforeEach(() => localStorage.clear());

test("keeps texts and values and lists their keys", () => {
  browserStorage.write("theme", "dark");
  browserStorage.writeJson("asked", { count: 2 });
  expect(browserStorage.read("theme")).toBe("dark");
  expect(browserStorage.readJson("asked")).toEqual({ count: 2 });
  expect(browserStorage.keys().sort()).toEqual(["asked", "theme"]);
  browserStorage.remove("theme");
  expect(browserStorage.read("theme")).toBeNull();
});

test("damaged JSON counts as no value", () => {
  browserStorage.write("asked", '{"count":');
  expect(browserStorage.readJson("asked")).toBeUndefined();
  expect(browserStorage.readJson("never written")).toBeUndefined();
});

test("blocked storage reads as empty, refuses writes, and says so to those who ask", () => {
  browserStorage.write("theme", "dark");
  breakBrowserStorage("blocked");
  expect(browserStorage.read("theme")).toBeNull();
  expect(browserStorage.readJson("theme")).toBeUndefined();
  expect(browserStorage.keys()).toEqual([]);
  expect([
    browserStorage.write("theme", "dark"),
    browserStorage.remove("theme"),
    browserStorage.clear(),
  ]).toEqual([false, false, false]);
  expect(() => browserStorage.readOrThrow("theme")).toThrow();
});

test("full storage refuses the write and keeps what was there", () => {
  browserStorage.write("calendar", "old");
  expect(browserStorage.write("calendar", "x".repeat(20_000_000))).toBe(false);
  expect(browserStorage.read("calendar")).toBe("old");
});

test("hears what another tab writes, until told to stop", async () => {
  const otherTab = document.body.appendChild(document.createElement("iframe"));
  const other = otherTab.contentWindow;
  if (!other) throw new Error("No second window.");
  const heard: (string | null)[] = [];
  const stop = onBrowserStorageChange("theme", (text) => heard.push(text));

  other.localStorage.setItem("something else", "1");
  other.localStorage.setItem("theme", "dark");
  other.localStorage.clear();
  await expect.poll(() => heard).toEqual(["dark", null]);

  stop();
  other.localStorage.setItem("theme", "light");
  await new Promise((resolve) => window.addEventListener("storage", resolve, { once: true }));
  expect(heard).toHaveLength(2);
  otherTab.remove();
});
