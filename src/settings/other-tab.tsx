import type { ComponentType } from "react";
import { TabSections, type TabSectionsProps } from "./tab-sections";
import type { SettingsPageState } from "./use-settings-page";

const FILES = import.meta.glob<ComponentType<SettingsPageState>>(
  ["./sections/{content,app,data}/*.tsx", "!**/*.test.tsx"],
  { eager: true, import: "Section" },
);

/** Any tab but the first. */
export function OtherTab(props: Omit<TabSectionsProps, "files">) {
  return <TabSections files={FILES} {...props} />;
}
