import { OptionTile } from "@/shell/controls/option-tile";
import { SettingsSection } from "@/shell/controls/settings-section";
import { FONT_SCALE_OPTIONS, type FontScale } from "@/shell/look/font-scale";

const FONT_SCALE_TEXT: Readonly<Record<FontScale, { label: string; hint: string }>> = {
  1: { label: "معمولی", hint: "۱۰۰٪" },
  1.1: { label: "کمی بزرگ‌تر", hint: "۱۱۰٪" },
  1.2: { label: "بزرگ", hint: "۱۲۰٪" },
  1.3: { label: "بزرگ‌تر", hint: "۱۳۰٪" },
};

interface FontScaleSectionProps {
  fontScale: number;
  onChange: (scale: FontScale) => void;
}

export function FontScaleSection({ fontScale, onChange }: FontScaleSectionProps) {
  return (
    <SettingsSection title="اندازه فونت" bare>
      <div className="grid grid-cols-2 gap-2">
        {FONT_SCALE_OPTIONS.map((scale) => (
          <OptionTile
            key={scale}
            {...FONT_SCALE_TEXT[scale]}
            isChosen={scale === fontScale}
            onChoose={() => onChange(scale)}
          >
            <span aria-hidden style={{ fontSize: Math.round(12 * scale) }}>
              الف ب
            </span>
          </OptionTile>
        ))}
      </div>
      <p className="px-1 text-muted-foreground text-sm">
        فقط متن‌ها بزرگ می‌شوند؛ چیدمان صفحه‌ها سر جایش می‌ماند.
      </p>
    </SettingsSection>
  );
}
