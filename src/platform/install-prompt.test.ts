import { expect, test, vi } from "vitest";
import {
  hasInstallPrompt,
  holdInstallPrompt,
  onInstallPromptChange,
  showInstallPrompt,
} from "./install-prompt";

function offerPrompt() {
  const prompt = vi.fn(async () => ({ outcome: "dismissed" }));
  const event = Object.assign(new Event("beforeinstallprompt", { cancelable: true }), { prompt });
  window.dispatchEvent(event);
  return { event, prompt };
}

test("holds the browser's prompt until it is used once or the application is installed", async () => {
  holdInstallPrompt();
  expect(await showInstallPrompt()).toBeNull();

  const changed = vi.fn();
  onInstallPromptChange(changed);
  const { event, prompt } = offerPrompt();
  expect([event.defaultPrevented, hasInstallPrompt()]).toEqual([true, true]);
  expect(await showInstallPrompt()).toBe("dismissed");
  expect(await showInstallPrompt()).toBeNull();
  expect(prompt).toHaveBeenCalledOnce();

  offerPrompt();
  window.dispatchEvent(new Event("appinstalled"));
  expect(hasInstallPrompt()).toBe(false);
  expect(changed).toHaveBeenCalledTimes(4);
});
