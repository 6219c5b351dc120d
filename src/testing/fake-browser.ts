import { onTestFinished, vi } from "vitest";

// What the browser reports, set by a test and undone after it.

/** Also moves the network of an installed phone. */
export function setOnline(online: boolean): void {
  replaceProperty(navigator, "onLine", () => online);
  window.dispatchEvent(new Event(online ? "online" : "offline"));
}

export function setPageVisible(visible: boolean): void {
  replaceProperty(document, "visibilityState", () => (visible ? "visible" : "hidden"));
  document.dispatchEvent(new Event("visibilitychange"));
}

/** "blocked": the browser refuses every access. "full": it reads, but takes nothing more. */
export function breakBrowserStorage(how: "blocked" | "full"): void {
  if (how === "full") {
    const refuse = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
      throw new DOMException("The quota has been exceeded.", "QuotaExceededError");
    });
    onTestFinished(() => refuse.mockRestore());
    return;
  }
  replaceProperty(window, "localStorage", () => {
    throw new DOMException("Access is denied for this document.", "SecurityError");
  });
}

/** For whatever has no function of its own here. */
export function replaceProperty(target: object, name: string, get: () => unknown): void {
  const original = Object.getOwnPropertyDescriptor(target, name);
  Object.defineProperty(target, name, { configurable: true, get });
  onTestFinished(() => {
    if (original) Object.defineProperty(target, name, original);
    else Reflect.deleteProperty(target, name);
  });
}
