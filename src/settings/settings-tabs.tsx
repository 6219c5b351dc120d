import { type RefObject, useRef } from "react";
import { sectionsOf } from "./section-files";
import { SETTINGS_TABS, type SettingsTabId } from "./settings-sections";

/** A tab whose sections are all still to come has no button. */
export const SHOWN_TABS = SETTINGS_TABS.filter(({ id }) => sectionsOf(id).length > 0);

interface SettingsTabsProps {
  stripRef: RefObject<HTMLDivElement | null>;
  active: SettingsTabId;
  onSelect: (id: SettingsTabId) => void;
}

export function SettingsTabs({ stripRef, active, onSelect }: SettingsTabsProps) {
  const buttons = useRef(new Map<SettingsTabId, HTMLButtonElement>());

  function handleKey(event: React.KeyboardEvent) {
    const place = SHOWN_TABS.findIndex(({ id }) => id === active);
    const next = { ArrowLeft: place + 1, ArrowRight: place - 1, Home: 0, End: SHOWN_TABS.length - 1 }[
      event.key
    ];
    const tab = next === undefined || next === place ? undefined : SHOWN_TABS[next];
    if (!tab) return;
    event.preventDefault();
    onSelect(tab.id);
    buttons.current.get(tab.id)?.focus();
  }

  return (
    <div
      ref={stripRef}
      role="tablist"
      aria-label="بخش‌های تنظیمات"
      className="segments auto-cols-auto"
      onKeyDown={handleKey}
    >
      {SHOWN_TABS.map(({ id, label }) => (
        <button
          key={id}
          ref={(button) => {
            if (button) buttons.current.set(id, button);
          }}
          type="button"
          role="tab"
          id={`settings-tab-${id}`}
          aria-controls={`settings-panel-${id}`}
          aria-selected={id === active}
          tabIndex={id === active ? 0 : -1}
          data-strip-chip={id}
          onClick={() => onSelect(id)}
        >
          {label}
        </button>
      ))}
    </div>
  );
}
