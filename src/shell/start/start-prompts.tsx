import { OpenedOfferSheet } from "@/school/screens/accept/opened-offer-sheet";
import { AppUpdatePrompt } from "@/shell/update/app-update-prompt";
import { FontScaleOfferSheet } from "./font-scale-offer-sheet";
import { GenderConfirmSheet } from "./gender-confirm-sheet";

/** What may want a word with the teacher after the start, on whichever page she is. */
export function StartPrompts() {
  return (
    <>
      <AppUpdatePrompt />
      <GenderConfirmSheet />
      <FontScaleOfferSheet />
      <OpenedOfferSheet />
    </>
  );
}
