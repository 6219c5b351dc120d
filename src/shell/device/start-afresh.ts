/**
 * After the device was wiped nothing on the open page may be used, nor when "Back" brings it from the browser's memory:
 * it still shows what it showed last.
 */
export function startAfresh(): void {
  window.addEventListener("pageshow", ({ persisted }) => {
    if (persisted) location.replace("/");
  });
  // Keeps the page out of that memory where the browser lets it: beside a frozen one the next page's new database was now
  // and then never opened.
  window.addEventListener("unload", () => {});
  location.assign("/");
}
