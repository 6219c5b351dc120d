import { CircleCheck } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { cn } from "@/shell/controls/cn";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { Notice } from "@/shell/controls/notice";
import { PageHeader } from "@/shell/controls/page-header";
import { SnapStrip, SnapStripPane, useChipStrip, useSnapStrip } from "@/shell/controls/snap-strip";
import { DataIntro, READY_SECTIONS, sectionsOf } from "./section-files";
import { SettingsSearch } from "./settings-search";
import type { SettingsSectionId, SettingsTabId } from "./settings-sections";
import { SettingsTabs, SHOWN_TABS } from "./settings-tabs";
import { type SettingsPageState, useSettingsPage } from "./use-settings-page";
import { VersionLine } from "./version-line";

/** The strip is on its way meanwhile. */
const JUMP_AFTER_MS = 450;
const HIGHLIGHT_MS = 2000;

export function SettingsPage() {
  const state = useSettingsPage();
  return (
    <div className="page">
      <PageHeader title="تنظیمات" />
      {state.isLoading ? (
        [1, 2, 3, 4].map((block) => <div key={block} className="skeleton h-24" />)
      ) : (
        <SettingsPanes state={state} />
      )}
    </div>
  );
}

function SettingsPanes({ state }: { state: SettingsPageState }) {
  const [active, setActive] = useState<SettingsTabId>("profile");
  const { stripRef, centerChip } = useChipStrip();
  const { containerRef, focusPane } = useSnapStrip({
    ids: SHOWN_TABS.map(({ id }) => id),
    onActiveChange(id) {
      const tab = SHOWN_TABS.find((each) => each.id === id);
      if (!tab) return;
      setActive(tab.id);
      centerChip(tab.id);
    },
  });
  const { highlighted, jumpToSection } = useJump(focusPane);
  const [height, setHeight] = useState<number>();

  return (
    <>
      {(state.successMessage || state.error) && (
        // She presses "ذخیره" far down the page, and reads here what became of it.
        <div className="sticky top-[calc(72px+env(safe-area-inset-top))] z-10 grid gap-2">
          {state.successMessage && (
            <Notice tone="success" icon={CircleCheck} role="status">
              {state.successMessage}
            </Notice>
          )}
          {state.error && <ErrorBanner>{state.error}</ErrorBanner>}
        </div>
      )}
      <SettingsSearch grade={state.classroom?.grade} onPick={jumpToSection} />
      <SettingsTabs stripRef={stripRef} active={active} onSelect={focusPane} />
      <SnapStrip containerRef={containerRef} className="col-span-full gap-0" minHeight="0">
        {SHOWN_TABS.map(({ id }) => (
          <SnapStripPane key={id} paneId={id} className="page">
            <Pane
              id={id}
              isActive={id === active}
              height={height}
              onResize={setHeight}
              highlighted={highlighted}
              state={state}
            />
          </SnapStripPane>
        ))}
      </SnapStrip>
      <VersionLine />
    </>
  );
}

interface PaneProps {
  id: SettingsTabId;
  isActive: boolean;
  /** That of the active pane. A short one isn't followed by the emptiness of a long one beside it. */
  height: number | undefined;
  onResize: (height: number) => void;
  highlighted: SettingsSectionId | undefined;
  state: SettingsPageState;
}

function Pane({ id, isActive, height, onResize, highlighted, state }: PaneProps) {
  const pane = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const { current } = pane;
    if (!current || !isActive) return;
    const observer = new ResizeObserver(() => onResize(current.offsetHeight));
    observer.observe(current);
    return () => observer.disconnect();
  }, [isActive, onResize]);

  return (
    <div
      ref={pane}
      id={`settings-panel-${id}`}
      role="tabpanel"
      aria-labelledby={`settings-tab-${id}`}
      aria-hidden={!isActive}
      inert={!isActive}
      style={isActive ? undefined : { maxHeight: height ?? "60vh" }}
      className={cn("pb-6 lg:columns-2 lg:gap-6", !isActive && "overflow-clip")}
    >
      {id === "data" && DataIntro && <DataIntro {...state} />}
      {sectionsOf(id).map(({ id: section, Section }) => (
        <div
          key={section}
          data-settings-section={section}
          className={cn(
            "mb-3 break-inside-avoid rounded-lg empty:hidden",
            // Out of the way of a thumb that looks for something else.
            section === "delete-account" && "mt-12",
            section === highlighted && "outline-2 outline-primary outline-offset-4",
          )}
        >
          <Section {...state} />
        </div>
      ))}
    </div>
  );
}

/** Leads to a section, also from an address such as "/settings#backup-cloud". */
function useJump(focusPane: (id: string) => boolean) {
  const [highlighted, highlight] = useState<SettingsSectionId>();
  const jump = useRef<ReturnType<typeof setTimeout>>(undefined);
  const end = useRef<ReturnType<typeof setTimeout>>(undefined);

  function jumpToSection(section: SettingsSectionId, tab: SettingsTabId) {
    focusPane(tab);
    clearTimeout(jump.current);
    jump.current = setTimeout(() => {
      document
        .querySelector(`[data-settings-section="${section}"]`)
        ?.scrollIntoView({ behavior: "smooth", block: "center" });
      highlight(section);
      clearTimeout(end.current);
      end.current = setTimeout(() => highlight(undefined), HIGHLIGHT_MS);
    }, JUMP_AFTER_MS);
  }

  const followAddress = useEffectEvent(() => {
    const asked = READY_SECTIONS.find(({ id }) => id === location.hash.slice(1));
    if (asked) jumpToSection(asked.id, asked.tabId);
  });
  useEffect(() => {
    followAddress();
    return () => {
      clearTimeout(jump.current);
      clearTimeout(end.current);
    };
  }, []);
  return { highlighted, jumpToSection };
}
