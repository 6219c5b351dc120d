import { endWorkers } from "@/platform/run-in-worker";

/**
 * After the device was wiped nothing on the open page may be used, nor when "Back" brings it from the browser's memory:
 * it still shows what it showed last.
 */
export function startAfresh(): void {
  window.addEventListener("pageshow", ({ persisted }) => {
    if (persisted) location.replace("/");
  });
  // One that is opening the database as the page freezes in that memory keeps every later page from opening it.
  endWorkers();
  // Keeps the page out of that memory altogether where the browser lets it. Phones ignore it.
  window.addEventListener("unload", () => {});
  location.assign("/");
}
