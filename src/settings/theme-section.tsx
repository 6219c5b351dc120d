import { Moon, Settings, Sun } from "lucide-react";
import { OptionTile } from "@/shell/controls/option-tile";
import { SettingsSection } from "@/shell/controls/settings-section";
import type { Theme } from "@/store/core/records";
import { LookPicker } from "./look-picker";

const THEME_OPTIONS = [
  { value: "light", label: "روشن", Icon: Sun },
  { value: "dark", label: "تاریک", Icon: Moon },
  { value: "system", label: "سیستم", Icon: Settings },
] as const;

interface ThemeSectionProps {
  theme: Theme;
  onChange: (theme: Theme) => void;
}

export function ThemeSection({ theme, onChange }: ThemeSectionProps) {
  return (
    <div className="grid gap-3">
      <SettingsSection title="ظاهر برنامه" bare>
        <div className="grid grid-cols-3 gap-2">
          {THEME_OPTIONS.map(({ value, label, Icon }) => (
            <OptionTile key={value} label={label} isChosen={value === theme} onChoose={() => onChange(value)}>
              <Icon className="size-6" />
            </OptionTile>
          ))}
        </div>
      </SettingsSection>
      <LookPicker />
    </div>
  );
}
