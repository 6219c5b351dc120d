import { browserStorage } from "@/platform/storage";
import type { Theme } from "@/store/core/records";

export type ShownTheme = "light" | "dark";

/** Shows a theme and keeps it for the first paint of the next page load; the script in index.html reads it. */
export function showTheme(theme: ShownTheme): void {
  const root = document.documentElement;
  root.classList.remove("light", "dark");
  root.classList.add(theme);
  root.style.colorScheme = theme;
  browserStorage.write("theme", theme);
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
