/** Dialogs that may open by themselves, in their order of priority. Only one is ever open. */
export type BlockingSlot =
  | "obsolete"
  | "syncNotice"
  | "accountChoice"
  | "firstContent"
  | "postUpdate"
  | "genderConfirm"
  | "fontScaleOffer";

/** "pending": not decided yet, so whatever comes after it has to wait. */
export type SlotRequest = "idle" | "pending" | "wanted";

/** Banners in their order of priority, shown only while no dialog is open or awaited. */
export type BannerSlot = "appUpdate" | "contentUpdate" | "phone";

/** True while the screen may show its dialog. Nothing is granted yet, so these dialogs stay shut. */
export function useBlockingSlot(_name: BlockingSlot, _request: SlotRequest): boolean {
  return false;
}

/** True while the screen may show its banner. Nothing is granted yet, so these banners stay away. */
export function useBannerSlot(_name: BannerSlot, _wanted: boolean): boolean {
  return false;
}
