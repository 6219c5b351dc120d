import { afterEach, expect, onTestFinished, test } from "vitest";
import { replaceProperty } from "@/testing/fake-browser";
import { applyFontScale, normalizeFontScale } from "./font-scale";
import { isLowEndDevice, resolveLook } from "./look";
import { applyTheme, followThemeOfOtherTabs, type ShownTheme, showTheme } from "./theme";

const root = document.documentElement;

afterEach(() => {
  applyTheme("light", showTheme);
  localStorage.clear();
});

test("a theme is shown alone and kept for the next page load", () => {
  showTheme("dark");
  expect([root.classList.contains("dark"), root.classList.contains("light")]).toEqual([true, false]);
  expect(root.style.colorScheme).toBe("dark");
  expect(localStorage.getItem("theme")).toBe("dark");
});

test("no surface fades while the theme changes", () => {
  showTheme("light");
  const surface = document.body.appendChild(document.createElement("div"));
  onTestFinished(() => surface.remove());
  surface.style.cssText = "background: var(--background); transition: background-color 5s";
  const background = () => getComputedStyle(surface).backgroundColor;
  const light = background();
  showTheme("dark");
  expect(background()).toBe(getComputedStyle(document.body).backgroundColor);
  expect(background()).not.toBe(light);
});

test("the device's theme is followed until another is chosen", () => {
  const device = Object.assign(new EventTarget(), { matches: true });
  replaceProperty(window, "matchMedia", () => () => device);
  const shown: ShownTheme[] = [];
  const show = (theme: ShownTheme) => void shown.push(theme);
  const turn = (isDark: boolean) => {
    device.matches = isDark;
    device.dispatchEvent(new Event("change"));
  };

  applyTheme("system", show);
  turn(false);
  applyTheme("dark", show);
  turn(true);
  turn(false);
  expect(shown).toEqual(["dark", "light", "dark"]);
});

test("a theme chosen in another tab shows here too", () => {
  onTestFinished(followThemeOfOtherTabs());
  showTheme("light");
  const change = { key: "theme", newValue: "dark", storageArea: localStorage };
  window.dispatchEvent(new StorageEvent("storage", change));
  expect(root.classList.contains("dark")).toBe(true);
});

test.each([
  ["1.2", 1.2],
  [1.25, 1],
  [undefined, 1],
])("the font scale %s counts as %s", (value, scale) => {
  expect(normalizeFontScale(value)).toBe(scale);
  applyFontScale(value);
  expect(root.style.getPropertyValue("--font-scale")).toBe(String(scale));
});

test.each([
  ["a good phone", { hardwareConcurrency: 8, deviceMemory: 4 }, false],
  ["few processors", { hardwareConcurrency: 4, deviceMemory: 8 }, true],
  ["little memory", { hardwareConcurrency: 8, deviceMemory: 2 }, true],
  ["a device that tells nothing", {}, false],
])("weak phones get the lighter look: %s", (_, device, isWeak) => {
  expect(isLowEndDevice(device)).toBe(isWeak);
  expect(resolveLook(undefined, device)).toBe(isWeak ? "soft" : "glass");
  expect(resolveLook("unknown", device)).toBe(isWeak ? "soft" : "glass");
  expect(resolveLook("glass", device)).toBe("glass");
});
