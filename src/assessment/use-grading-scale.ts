import { useLiveStore } from "@/shell/use-live-store";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import type { GradingScale } from "@/store/core/records";
import { type GradingSetting, readGradingScale, readGradingSetting } from "./grading-scale";

const scaleStore = createLiveQueryStore<GradingScale>({
  fetch: readGradingScale,
  fallback: "descriptive4",
  fingerprint: (scale) => scale,
});

const settingStore = createLiveQueryStore<GradingSetting>({
  fetch: readGradingSetting,
  fallback: { scale: "descriptive4", activeIsSecondary: false },
  fingerprint: ({ scale, activeIsSecondary }) => `${scale}|${activeIsSecondary}`,
});

/** The scale in force for the active classroom. */
export function useGradingScale(): { scale: GradingScale; isLoading: boolean } {
  const { data, isLoading } = useLiveStore(scaleStore);
  return { scale: data, isLoading };
}

/** What the teacher chose, for the settings. */
export function useGradingSetting(): { setting: GradingSetting; isLoading: boolean } {
  const { data, isLoading } = useLiveStore(settingStore);
  return { setting: data, isLoading };
}
