import type { GradingScale } from "@/store/core/records";

/** The scale in force for the active classroom. It isn't read yet, so it stays at what holds while loading. */
export function useGradingScale(): { scale: GradingScale; isLoading: boolean } {
  return { scale: "descriptive4", isLoading: true };
}
