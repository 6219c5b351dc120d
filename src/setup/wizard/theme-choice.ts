import { createListeners } from "@/platform/listeners";
import { browserStorage } from "@/platform/storage";
import type { Theme } from "@/store/core/records";

/** A theme chosen before there are any settings. It waits in the browser until the setup is finished. */
const KEY = "dorvik:onboarding-theme-choice";
const THEMES: readonly Theme[] = ["light", "dark", "system"];

const listeners = createListeners();
let cached: { choice: Theme | undefined } | undefined;

export function readOnboardingThemeChoice(): Theme | undefined {
  const text = browserStorage.read(KEY);
  return THEMES.find((theme) => theme === text);
}

export function getOnboardingThemeChoiceSnapshot(): Theme | undefined {
  cached ??= { choice: readOnboardingThemeChoice() };
  return cached.choice;
}

export function getOnboardingThemeChoiceServerSnapshot(): undefined {
  return undefined;
}

export function saveOnboardingThemeChoice(choice: Theme): void {
  browserStorage.write(KEY, choice);
  change(choice);
}

export function clearOnboardingThemeChoice(): void {
  browserStorage.remove(KEY);
  change(undefined);
}

export const subscribeOnboardingThemeChoice = listeners.add;

function change(choice: Theme | undefined): void {
  cached = { choice };
  listeners.tell();
}
