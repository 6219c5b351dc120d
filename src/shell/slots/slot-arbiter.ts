import { createListeners } from "@/platform/listeners";

/** Dialogs that may open by themselves, in their order of priority. Only one is ever open. */
const BLOCKING_SLOTS = [
  "obsolete",
  "syncNotice",
  "accountChoice",
  "firstContent",
  "postUpdate",
  "genderConfirm",
  "fontScaleOffer",
] as const;

/** Banners in their order of priority, shown only while no dialog is open or awaited. */
const BANNER_SLOTS = ["appUpdate", "contentUpdate", "phone"] as const;

export type BlockingSlot = (typeof BLOCKING_SLOTS)[number];
export type BannerSlot = (typeof BANNER_SLOTS)[number];

/** "pending": not decided yet, so whatever comes after it has to wait. */
export type SlotRequest = "idle" | "pending" | "wanted";

export interface SlotArbiterState {
  readonly blocking: Readonly<Partial<Record<BlockingSlot, SlotRequest>>>;
  readonly banners: Readonly<Partial<Record<BannerSlot, boolean>>>;
  /** The teacher has reached a page on which optional dialogs may open. */
  readonly shellReady: boolean;
  /** The one optional dialog of this page load. */
  readonly optionalUsed?: BlockingSlot;
  readonly active?: BlockingSlot;
  readonly banner?: BannerSlot;
}

/** Decides which of the dialogs and banners that want to open after the start may do so. */
export class SlotArbiter {
  #state: SlotArbiterState = { blocking: {}, banners: {}, shellReady: false };
  readonly #listeners = createListeners();

  readonly getState = (): SlotArbiterState => this.#state;

  readonly subscribe = this.#listeners.add;

  reportBlocking(name: BlockingSlot, request: SlotRequest): void {
    const { blocking, shellReady } = this.#state;
    const isReady = shellReady || name === "syncNotice" || name === "accountChoice";
    if (isReady === shellReady && (blocking[name] ?? "idle") === request) return;
    this.#apply({ blocking: { ...blocking, [name]: request }, shellReady: isReady });
  }

  reportBanner(name: BannerSlot, wanted: boolean): void {
    const { banners } = this.#state;
    if ((banners[name] ?? false) === wanted) return;
    this.#apply({ banners: { ...banners, [name]: wanted } });
  }

  #apply(change: Partial<SlotArbiterState>): void {
    const state = { ...this.#state, ...change };
    const first = firstInLine(state);
    const active = first && state.blocking[first] === "wanted" ? first : undefined;
    const optionalUsed = active && isOptional(active) ? active : state.optionalUsed;
    const banner = first ? undefined : chooseBanner(state);
    this.#state = { ...state, active, optionalUsed, banner };
    this.#listeners.tell();
  }
}

function isOptional(name: BlockingSlot): boolean {
  return BLOCKING_SLOTS.indexOf(name) >= BLOCKING_SLOTS.indexOf("firstContent");
}

/** The dialog that may open now, or the one whose decision everything after it waits for. */
function firstInLine({ blocking, shellReady, optionalUsed }: SlotArbiterState): BlockingSlot | undefined {
  return BLOCKING_SLOTS.find((name) => {
    if (isOptional(name) && optionalUsed && optionalUsed !== name) return false;
    if (blocking[name] === "pending") return name !== "obsolete";
    return blocking[name] === "wanted" && (shellReady || !isOptional(name));
  });
}

function chooseBanner({ banners, optionalUsed }: SlotArbiterState): BannerSlot | undefined {
  return BANNER_SLOTS.find(
    (name) => banners[name] && !(name === "contentUpdate" && optionalUsed === "firstContent"),
  );
}

export const slotArbiter = new SlotArbiter();
