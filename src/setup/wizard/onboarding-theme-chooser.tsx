import { MonitorSmartphone, Moon, Sun } from "lucide-react";
import { useEffect, useSyncExternalStore } from "react";
import { cn } from "@/shell/controls/cn";
import { applyTheme, showTheme } from "@/shell/look/theme";
import { useLiveStore } from "@/shell/use-live-store";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import type { Theme } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import {
  getOnboardingThemeChoiceServerSnapshot,
  getOnboardingThemeChoiceSnapshot,
  saveOnboardingThemeChoice,
  subscribeOnboardingThemeChoice,
} from "./theme-choice";

const OPTIONS = [
  { value: "light", label: "روشن", Icon: Sun },
  { value: "dark", label: "تاریک", Icon: Moon },
  { value: "system", label: "سیستم", Icon: MonitorSmartphone },
] as const;

const storedThemeStore = createLiveQueryStore<Theme>({
  fetch: async () => (await repositories.appSettings.getSettings())?.theme,
  fallback: "system",
  fingerprint: (theme) => theme,
});

/** Changes the theme at once; the settings take the choice over at the end of the setup. */
export function OnboardingThemeChooser() {
  const choice = useSyncExternalStore(
    subscribeOnboardingThemeChoice,
    getOnboardingThemeChoiceSnapshot,
    getOnboardingThemeChoiceServerSnapshot,
  );
  const { data: stored } = useLiveStore(storedThemeStore);
  useEffect(() => {
    if (choice) applyTheme(choice, showTheme);
  }, [choice]);

  return (
    <fieldset aria-label="انتخاب تم برنامه" className="flex flex-none rounded-full bg-muted p-[3px]">
      {OPTIONS.map(({ value, label, Icon }) => {
        const isChosen = value === (choice ?? stored);
        return (
          <button
            key={value}
            type="button"
            aria-label={label}
            aria-pressed={isChosen}
            title={label}
            onClick={() => saveOnboardingThemeChoice(value)}
            className={cn(
              "press grid size-11 place-items-center rounded-full text-muted-foreground",
              isChosen && "bg-input text-foreground shadow-[0_0_0_1px_var(--line)]",
            )}
          >
            <Icon />
          </button>
        );
      })}
    </fieldset>
  );
}
