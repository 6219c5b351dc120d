import type { ComponentType } from "react";
import { SETTINGS_SECTIONS, type SettingsTabId } from "./settings-sections";
import type { SettingsPageState } from "./use-settings-page";

/**
 * Each section of the page is the file of its id in `sections/`: it exports `Section`, which is given what
 * `useSettingsPage` returns. A section without a file has neither a frame nor a search hit.
 */
const FILES = import.meta.glob<ComponentType<SettingsPageState>>(["./sections/*.tsx", "!**/*.test.tsx"], {
  eager: true,
  import: "Section",
});

const fileOf = (id: string) => FILES[`./sections/${id}.tsx`];

/** The first thing in the tab of the teacher's data, without a frame. */
export const DataIntro = fileOf("data-intro");

export const READY_SECTIONS = SETTINGS_SECTIONS.flatMap((entry) => {
  const Section = fileOf(entry.id);
  return Section ? [{ ...entry, Section }] : [];
});

export const sectionsOf = (tab: SettingsTabId) => READY_SECTIONS.filter(({ tabId }) => tabId === tab);
