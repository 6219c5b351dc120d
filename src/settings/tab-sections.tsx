import { cn } from "@/shell/controls/cn";
import type { SectionFiles } from "./section-files";
import {
  SECOND_COLUMN,
  SETTINGS_SECTIONS,
  type SettingsSectionId,
  type SettingsTabId,
} from "./settings-sections";
import type { SettingsPageState } from "./use-settings-page";

export interface TabSectionsProps {
  tab: SettingsTabId;
  files: SectionFiles;
  highlighted: SettingsSectionId | undefined;
  state: SettingsPageState;
}

/** In two columns where there is room. */
export function TabSections({ tab, files, highlighted, state }: TabSectionsProps) {
  const fileOf = (name: string) => files[`./sections/${tab}/${name}.tsx`];
  const DataIntro = fileOf("data-intro");
  return [false, true].map((isSecond) => (
    <div key={String(isSecond)} className="grid grid-cols-1 gap-3 empty:hidden">
      {DataIntro && !isSecond && <DataIntro {...state} />}
      {SETTINGS_SECTIONS.filter(({ id }) => SECOND_COLUMN.has(id) === isSecond).map(({ id }) => {
        const Section = fileOf(id);
        return (
          Section && (
            <div
              key={id}
              data-settings-section={id}
              className={cn(
                "rounded-lg empty:hidden",
                // Out of the way of a thumb that looks for something else.
                id === "delete-account" && "mt-12",
                id === highlighted && "outline-2 outline-primary outline-offset-4",
              )}
            >
              <Section {...state} />
            </div>
          )
        );
      })}
    </div>
  ));
}
