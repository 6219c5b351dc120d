import { CircleCheck } from "lucide-react";
import { type ReactNode, startTransition, useEffect, useEffectEvent, useRef, useState } from "react";
import { fetchInTurn } from "@/platform/idle";
import { cn } from "@/shell/controls/cn";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { Notice } from "@/shell/controls/notice";
import { PageHeader } from "@/shell/controls/page-header";
import { SnapStrip, SnapStripPane, useChipStrip, useSnapStrip } from "@/shell/controls/snap-strip";
import { useLaterView } from "@/shell/use-later-view";
import { FIRST_TAB } from "./section-files";
import { SettingsSearch } from "./settings-search";
import {
  SETTINGS_SECTIONS,
  SETTINGS_TABS,
  type SettingsSectionId,
  type SettingsTabId,
} from "./settings-sections";
import { SettingsTabs } from "./settings-tabs";
import { TabSections } from "./tab-sections";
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
    ids: SETTINGS_TABS.map(({ id }) => id),
    onActiveChange(id) {
      const tab = SETTINGS_TABS.find((each) => each.id === id);
      if (!tab) return;
      setActive(tab.id);
      centerChip(tab.id);
    },
  });
  const OtherTab = useOtherTab();
  const { highlighted, jumpToSection } = useJump(focusPane, OtherTab !== undefined);
  const [height, setHeight] = useState<number>();

  return (
    <>
      {/* She presses "ذخیره" far down the page, and reads here what became of it. */}
      {/* It goes by itself, so it takes no room: nothing moves under her thumb. Many screen readers speak only what changes in it. */}
      <div role="status" className={cn(BANNER, "h-0 [&+*]:-mt-3 lg:[&+*]:-mt-4")}>
        {state.successMessage && (
          <Notice tone="success" icon={CircleCheck}>
            {state.successMessage}
          </Notice>
        )}
      </div>
      {state.error && <ErrorBanner className={BANNER}>{state.error}</ErrorBanner>}
      <SettingsSearch grade={state.classroom?.grade} onPick={jumpToSection} />
      <SettingsTabs stripRef={stripRef} active={active} onSelect={focusPane} />
      <SnapStrip containerRef={containerRef} className="col-span-full gap-0" minHeight="0">
        {SETTINGS_TABS.map(({ id }) => {
          const sections = { tab: id, highlighted, state };
          return (
            <SnapStripPane key={id} paneId={id} className="page">
              <Pane id={id} isActive={id === active} height={height} onResize={setHeight}>
                {id === "profile" ? (
                  <TabSections files={FIRST_TAB} {...sections} />
                ) : OtherTab ? (
                  <OtherTab {...sections} />
                ) : (
                  [1, 2, 3, 4].map((block) => <div key={block} className="skeleton h-24" />)
                )}
              </Pane>
            </SnapStripPane>
          );
        })}
      </SnapStrip>
      <VersionLine />
    </>
  );
}

const loadOtherTab = () => import("./other-tab").then((module) => module.OtherTab);

/** Comes once the first tab stands and the page is idle, or at her first touch: it may begin a swipe or a search. */
function useOtherTab() {
  const [isWanted, setWanted] = useState(location.hash !== "");
  useEffect(() => {
    const want = () => setWanted(true);
    void fetchInTurn(() => startTransition(want));
    const touches = ["pointerdown", "focusin"];
    for (const type of touches) addEventListener(type, want);
    return () => {
      for (const type of touches) removeEventListener(type, want);
    };
  }, []);
  return useLaterView(loadOtherTab, isWanted);
}

interface PaneProps {
  id: SettingsTabId;
  isActive: boolean;
  /** That of the active pane. A short one isn't followed by the emptiness of a long one beside it. */
  height: number | undefined;
  onResize: (height: number) => void;
  children: ReactNode;
}

function Pane({ id, isActive, height, onResize, children }: PaneProps) {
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
      {children}
    </div>
  );
}

interface Goal {
  section: SettingsSectionId;
  tab: SettingsTabId;
}

/** Leads to a section, also from an address such as "/settings#backup-cloud", once its tab is drawn. */
function useJump(focusPane: (id: string) => boolean, hasOtherTabs: boolean) {
  const [highlighted, highlight] = useState<SettingsSectionId>();
  const [goal, setGoal] = useState<Goal>();
  const isDrawn = hasOtherTabs || goal?.tab === "profile";

  function jumpToSection(section: SettingsSectionId, tab: SettingsTabId) {
    focusPane(tab);
    setGoal({ section, tab });
  }

  useEffect(() => {
    if (!goal || !isDrawn) return;
    let end: ReturnType<typeof setTimeout> | undefined;
    const jump = setTimeout(() => {
      document
        .querySelector(`[data-settings-section="${goal.section}"]`)
        ?.scrollIntoView({ behavior: "smooth", block: "center" });
      highlight(goal.section);
      end = setTimeout(() => highlight(undefined), HIGHLIGHT_MS);
    }, JUMP_AFTER_MS);
    return () => {
      clearTimeout(jump);
      clearTimeout(end);
    };
  }, [goal, isDrawn]);

  const followAddress = useEffectEvent(() => {
    const asked = SETTINGS_SECTIONS.find(({ id }) => id === location.hash.slice(1));
    if (asked) jumpToSection(asked.id, asked.tabId);
  });
  useEffect(() => followAddress(), []);
  return { highlighted, jumpToSection };
}
