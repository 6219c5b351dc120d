import { createListeners } from "./listeners";
import { isPhoneShell } from "./native";

type InstallChoice = "accepted" | "dismissed";

/** Only some browsers know it, so the standard types don't. */
interface InstallPromptEvent extends Event {
  prompt(): Promise<{ outcome: InstallChoice }>;
}

declare global {
  interface WindowEventMap {
    beforeinstallprompt: InstallPromptEvent;
  }
}

let held: InstallPromptEvent | undefined;
const listeners = createListeners();

function hold(prompt?: InstallPromptEvent): void {
  held = prompt;
  listeners.tell();
}

/** To be called as the page loads: browsers offer their prompt once, soon after, and long before anybody asks for it. */
export function holdInstallPrompt(): void {
  if (isPhoneShell()) return;
  window.addEventListener("beforeinstallprompt", (event) => {
    event.preventDefault();
    hold(event);
  });
  window.addEventListener("appinstalled", () => hold());
}

export function hasInstallPrompt(): boolean {
  return held !== undefined;
}

/** Tells when a prompt is offered, used up or no longer needed. Returns the removal. */
export const onInstallPromptChange = listeners.add;

/** A prompt can be shown once. Null when there is none. */
export async function showInstallPrompt(): Promise<InstallChoice | null> {
  const prompt = held;
  if (!prompt) return null;
  try {
    return (await prompt.prompt()).outcome;
  } finally {
    if (held === prompt) hold();
  }
}
