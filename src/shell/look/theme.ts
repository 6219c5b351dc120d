import { browserStorage, onBrowserStorageChange } from "@/platform/storage";
import type { Theme } from "@/store/core/records";

export type ShownTheme = "light" | "dark";

/** Shows a theme and keeps it for the first paint of the next page load; the script in index.html reads it. */
export function showTheme(theme: ShownTheme): void {
  drawTheme(theme);
  browserStorage.write("theme", theme);
}

/** Lets this tab change together with the others. */
export function followThemeOfOtherTabs(): () => void {
  return onBrowserStorageChange("theme", (text) => drawTheme(text === "dark" ? "dark" : "light"));
}

function drawTheme(theme: ShownTheme): void {
  const root = document.documentElement;
  const other = theme === "dark" ? "light" : "dark";
  if (root.classList.contains(theme) && !root.classList.contains(other)) return;
  // Else every surface would fade in its own time.
  root.dataset.themeSwitch = "";
  root.classList.remove(other);
  root.classList.add(theme);
  root.style.colorScheme = theme;
  void root.offsetHeight;
  delete root.dataset.themeSwitch;
}

let unfollowDevice = () => {};

/** "system" follows the device, also its later changes, until the next call. */
export function applyTheme(theme: Theme, show: (theme: ShownTheme) => void): void {
  unfollowDevice();
  unfollowDevice = () => {};
  if (theme !== "system") {
    show(theme);
    return;
  }
  const prefersDark = window.matchMedia("(prefers-color-scheme: dark)");
  const follow = () => show(prefersDark.matches ? "dark" : "light");
  follow();
  prefersDark.addEventListener("change", follow);
  unfollowDevice = () => prefersDark.removeEventListener("change", follow);
}
