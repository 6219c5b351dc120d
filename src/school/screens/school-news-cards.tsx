import { ChevronLeft, School } from "lucide-react";
import { useState } from "react";
import { Spinner } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { readPending } from "../link/pending-accept";
import type { SchoolOffer } from "../link/school-answers";
import { schoolOffersStore } from "../link/school-offers";
import { schoolErrorText } from "../link/school-texts";
import { useSchoolOffers } from "../link/use-school-offers";
import { openOffer } from "./opened-offer";
import { SchoolScheduleCards } from "./schedule/school-schedule-cards";
import { SchoolMoveCards } from "./school-move-cards";
import { HALF_DONE } from "./school-refusal";

/** Offers first, then what has changed in classrooms that are linked already. */
export function SchoolNewsCards() {
  const { offers } = useSchoolOffers();
  return (
    <>
      {offers.map((offer) => (
        <OfferCard key={offer.offerId} offer={offer} />
      ))}
      <SchoolMoveCards />
      <SchoolScheduleCards />
    </>
  );
}

function OfferCard({ offer }: { offer: SchoolOffer }) {
  const [isResuming, setResuming] = useState(false);
  const [error, setError] = useState<string>();
  const { organizationName, classroom, kind, status, offerId } = offer;
  const isHalfDone = status === "accepted" && readPending(offerId) !== null;

  async function resume() {
    if (isResuming) return;
    setResuming(true);
    setError(undefined);
    try {
      const outcome = await schoolOffersStore.resume(offer);
      if (outcome?.kind === "questions") openOffer({ offer, resumeWith: outcome });
      else if (outcome?.kind === "error") setError(schoolErrorText(outcome.error));
      else if (!outcome) setError(HALF_DONE);
    } catch {
      setError(HALF_DONE);
    }
    await schoolOffersStore.refresh(true);
    setResuming(false);
  }

  return (
    <div className="grid gap-1.5">
      <button
        type="button"
        aria-busy={isResuming}
        onClick={() => (status === "accepted" ? void resume() : openOffer({ offer }))}
        className="card press flex items-center gap-3 p-4 text-start active:bg-muted"
      >
        <span className="avatar-chip cat-lagoon">
          <School aria-hidden />
        </span>
        <span className="wrap-anywhere grid min-w-0 flex-1 gap-0.5">
          <span className="font-semibold leading-relaxed">
            {`مدرسه‌ی «${organizationName}» کلاس «${classroom.name}» را به تو داده`}
          </span>
          <span className="text-muted-foreground text-sm">
            {isHalfDone
              ? "پذیرش نیمه‌کاره ماند؛ بزن تا کامل شود"
              : `${kind === "subject" ? "دبیر درس" : "معلم کلاس"} · بپذیر، با کلاس خودت یکی کن یا رد کن`}
          </span>
        </span>
        {isResuming ? <Spinner /> : <ChevronLeft aria-hidden className="text-muted-foreground" />}
      </button>
      {error && <ActionError>{error}</ActionError>}
    </div>
  );
}
