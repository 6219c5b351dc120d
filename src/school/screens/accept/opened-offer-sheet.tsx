import { useLaterView } from "@/shell/use-later-view";
import { closeOffer, useOpenedOffer } from "../opened-offer";

const loadSheet = () => import("./school-accept-sheet").then((module) => module.SchoolAcceptSheet);

/** Stands once beside all pages. */
export function OpenedOfferSheet() {
  const opened = useOpenedOffer((store) => store.opened);
  const SchoolAcceptSheet = useLaterView(loadSheet, opened !== undefined);
  if (!SchoolAcceptSheet || !opened) return null;
  return <SchoolAcceptSheet key={opened.offer.offerId} {...opened} onClose={closeOffer} />;
}
