import { useEffect, useState } from "react";
import { OptionTile } from "@/shell/controls/option-tile";
import { SettingsSection } from "@/shell/controls/settings-section";
import { applyLook, isLowEndDevice, LOOK_OPTIONS, normalizeLook, resolveLook } from "@/shell/look/look";
import type { Look } from "@/store/core/records";
import { LookPreview } from "./look-preview";
import { settingsService } from "./settings-service";

const LOOK_TEXT: Readonly<Record<Look, { label: string; hint: string }>> = {
  glass: { label: "شیشه", hint: "پیش‌فرض" },
  soft: { label: "نرم", hint: "سبک‌تر برای گوشی‌های قدیمی" },
};

export function LookPicker() {
  const { active, isAutoSoft, pick } = useLookChoice();
  return (
    <SettingsSection title="سبک ظاهر" bare>
      <fieldset aria-label="سبک ظاهر" className="grid grid-cols-2 gap-2">
        {LOOK_OPTIONS.map((look) => (
          <OptionTile
            key={look}
            {...LOOK_TEXT[look]}
            isChosen={look === active}
            onChoose={() => void pick(look)}
          >
            <LookPreview look={look} />
          </OptionTile>
        ))}
      </fieldset>
      <p className="px-1 text-muted-foreground text-sm">
        {isAutoSoft
          ? "برای اینکه اپ روی این گوشی روان‌تر باشد، «نرم» را برایت گذاشتیم. هر وقت خواستی «شیشه» را انتخاب کن."
          : "فقط ظاهر عوض می‌شود؛ چیدمان صفحه‌ها و حالت روشن و تاریک سر جایشان می‌مانند."}
      </p>
    </SettingsSection>
  );
}

/** Without a choice of the teacher's the device decides. */
function useLookChoice() {
  const [choice, setChoice] = useState<Look>();
  const [active, setActive] = useState<Look>();
  useEffect(() => {
    let isShown = true;
    void settingsService
      .getSettings()
      .catch(() => null)
      .then((settings) => {
        if (!isShown) return;
        setChoice(normalizeLook(settings?.look));
        setActive(resolveLook(settings?.look));
      });
    return () => {
      isShown = false;
    };
  }, []);
  return {
    active,
    isAutoSoft: !choice && active === "soft" && isLowEndDevice(),
    pick(look: Look) {
      setActive(applyLook(look));
      setChoice(look);
      // A refused write says nothing: the look stays for this visit.
      return settingsService.updateLook(look).catch(() => undefined);
    },
  };
}
