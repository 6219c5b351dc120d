import { useEffect, useSyncExternalStore } from "react";
import { type BannerSlot, type BlockingSlot, type SlotRequest, slotArbiter } from "./slot-arbiter";

export type { BannerSlot, BlockingSlot, SlotRequest };

/** True while the screen may show its dialog. A screen that goes away withdraws its request. */
export function useBlockingSlot(name: BlockingSlot, request: SlotRequest): boolean {
  useEffect(() => slotArbiter.reportBlocking(name, request), [name, request]);
  useEffect(() => () => slotArbiter.reportBlocking(name, "idle"), [name]);
  const active = useSyncExternalStore(slotArbiter.subscribe, () => slotArbiter.getState().active);
  return request === "wanted" && active === name;
}

/**
 * True while the screen may show its banner. A screen that goes away withdraws its request. A banner with a place of
 * its own needn't wait for dialogs that are not decided yet, and stands there from the start.
 */
export function useBannerSlot(name: BannerSlot, wanted: boolean, { hasOwnPlace = false } = {}): boolean {
  useEffect(() => slotArbiter.reportBanner(name, wanted), [name, wanted]);
  useEffect(() => () => slotArbiter.reportBanner(name, false), [name]);
  const mayShow = useSyncExternalStore(slotArbiter.subscribe, () => {
    const { active, banner } = slotArbiter.getState();
    return banner === name || (hasOwnPlace && !active && !banner);
  });
  return wanted && mayShow;
}
