import { CircleCheck } from "lucide-react";
import { useDeferredValue, useEffect, useEffectEvent, useRef, useState } from "react";
import { cn } from "@/shell/controls/cn";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { Notice } from "@/shell/controls/notice";
import { PageHeader } from "@/shell/controls/page-header";
import { SnapStrip, SnapStripPane, useChipStrip, useSnapStrip } from "@/shell/controls/snap-strip";
import { DataIntro, READY_SECTIONS, sectionsOf } from "./section-files";
import { SettingsSearch } from "./settings-search";
import { SECOND_COLUMN, type SettingsSectionId, type SettingsTabId } from "./settings-sections";
import { SettingsTabs, SHOWN_TABS } from "./settings-tabs";
import { type SettingsPageState, useSettingsPage } from "./use-settings-page";
import { VersionLine } from "./version-line";

/** The strip is on its way meanwhile. */
const JUMP_AFTER_MS = 450;
const HIGHLIGHT_MS = 2000;

/** Below the page header, over whatever is scrolled there. */
const BANNER = "sticky top-[calc(72px+env(safe-area-inset-top))] z-20";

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
  // The first tab shows before the others are drawn.
  const isFilled = useDeferredValue(true, false);

  return (
    <>
      {/* She presses "ذخیره" far down the page, and reads here what became of it. */}
      {state.successMessage && (
        // It goes by itself, so it takes no room: nothing moves under her thumb.
        <div className={cn(BANNER, "-mb-3 h-0 lg:-mb-4")}>
          <Notice tone="success" icon={CircleCheck} role="status">
            {state.successMessage}
          </Notice>
        </div>
      )}
      {state.error && <ErrorBanner className={BANNER}>{state.error}</ErrorBanner>}
      <SettingsSearch grade={state.classroom?.grade} onPick={jumpToSection} />
      <SettingsTabs stripRef={stripRef} active={active} onSelect={focusPane} />
      <SnapStrip containerRef={containerRef} className="col-span-full gap-0" minHeight="0">
        {SHOWN_TABS.map(({ id }) => (
          <SnapStripPane key={id} paneId={id} className="page">
            <Pane
              id={id}
              isActive={id === active}
              isFilled={isFilled || id === active}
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
  isFilled: boolean;
  /** That of the active pane. A short one isn't followed by the emptiness of a long one beside it. */
  height: number | undefined;
  onResize: (height: number) => void;
  highlighted: SettingsSectionId | undefined;
  state: SettingsPageState;
}

function Pane({ id, isActive, isFilled, height, onResize, highlighted, state }: PaneProps) {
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
      className={cn(
        "grid grid-cols-1 items-start gap-x-6 gap-y-3 pb-6 lg:grid-cols-2",
        !isActive && "overflow-clip",
      )}
    >
      {[false, true].map((isSecond) => (
        <div key={String(isSecond)} className="grid grid-cols-1 gap-3 empty:hidden">
          {id === "data" && DataIntro && isFilled && !isSecond && <DataIntro {...state} />}
          {sectionsOf(id)
            .filter((section) => isFilled && SECOND_COLUMN.has(section.id) === isSecond)
            .map(({ id: section, Section }) => (
              <div
                key={section}
                data-settings-section={section}
                className={cn(
                  "rounded-lg empty:hidden",
                  // Out of the way of a thumb that looks for something else.
                  section === "delete-account" && "mt-12",
                  section === highlighted && "outline-2 outline-primary outline-offset-4",
                )}
              >
                <Section {...state} />
              </div>
            ))}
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
