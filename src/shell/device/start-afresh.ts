/**
 * After the device was wiped nothing on the open page may be used, nor when "Back" brings it from the browser's memory:
 * it still shows what it showed last.
 */
export function startAfresh(): void {
  window.addEventListener("pageshow", ({ persisted }) => {
    if (persisted) location.replace("/");
  });
  location.assign("/");
}
