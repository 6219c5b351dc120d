import { type RefObject, useRef } from "react";
import { SETTINGS_TABS, type SettingsTabId } from "./settings-sections";

interface SettingsTabsProps {
  stripRef: RefObject<HTMLDivElement | null>;
  active: SettingsTabId;
  onSelect: (id: SettingsTabId) => void;
}

export function SettingsTabs({ stripRef, active, onSelect }: SettingsTabsProps) {
  const buttons = useRef(new Map<SettingsTabId, HTMLButtonElement>());

  function handleKey(event: React.KeyboardEvent) {
    const place = SETTINGS_TABS.findIndex(({ id }) => id === active);
    const next = { ArrowLeft: place + 1, ArrowRight: place - 1, Home: 0, End: SETTINGS_TABS.length - 1 }[
      event.key
    ];
    const tab = next === undefined || next === place ? undefined : SETTINGS_TABS[next];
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
      {SETTINGS_TABS.map(({ id, label }) => (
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
          // With large text the words fill their cells: without the hairline they would read as one phrase.
          className="relative px-0.5 not-first:before:absolute before:inset-y-3.5 before:-start-[2.5px] before:w-px before:bg-control-line/60 aria-selected:before:hidden [[aria-selected=true]+&]:before:hidden"
        >
          {label}
        </button>
      ))}
    </div>
  );
}
