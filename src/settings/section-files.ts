import type { ComponentType } from "react";
import type { SettingsPageState } from "./use-settings-page";

/**
 * Each section is the file of its id in the folder of its tab. It exports `Section`, which is given what
 * `useSettingsPage` returns.
 */
export type SectionFiles = Readonly<Record<string, ComponentType<SettingsPageState> | undefined>>;

/** Those of the first tab come with the page, the others after it. */
export const FIRST_TAB: SectionFiles = import.meta.glob<ComponentType<SettingsPageState>>(
  ["./sections/profile/*.tsx", "!**/*.test.tsx"],
  { eager: true, import: "Section" },
);
