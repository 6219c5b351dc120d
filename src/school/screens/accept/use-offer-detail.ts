import { useCallback, useEffect, useState } from "react";
import { useOnlineStatus } from "@/shell/use-online-status";
import { repositories } from "@/store/repositories/repositories";
import { lastYearsClassOf, type NewYearRelations, newYearRelations } from "../../link/new-year-relations";
import type { SchoolOffer, SchoolOfferDetail } from "../../link/school-answers";
import { type SchoolApiResult, schoolOfferApi } from "../../link/school-offer-api";

interface Asked {
  detail: SchoolOfferDetail;
  relations: NewYearRelations;
}

interface OfferDetail extends Partial<Asked> {
  relations: NewYearRelations;
  /** The names of the offer's subjects. */
  subjects: string[];
  /** Accepted before, a class of last year's students would be cut off from that year. */
  isLoading: boolean;
}

const NOTHING: OfferDetail = {
  relations: { successor: null, predecessor: null },
  subjects: [],
  isLoading: true,
};

/** What is asked for when an offer opens, and with every return of the network. `ask` does it at once. */
export function useOfferDetail(
  offer: SchoolOffer,
): OfferDetail & { ask: () => Promise<SchoolApiResult<Asked>> } {
  const [state, setState] = useState(NOTHING);
  const isOnline = useOnlineStatus();
  const ask = useCallback(async (): Promise<SchoolApiResult<Asked>> => {
    const result = await schoolOfferApi.detail(offer.offerId);
    if (!result.ok) return result;
    const detail = result.data;
    const { successor, predecessor } = await newYearRelations(offer, detail.knownPersons);
    const asked = {
      detail,
      relations: { successor, predecessor: predecessor ?? (await lastYearsClassOf(offer)) },
    };
    setState((known) => ({ ...known, ...asked }));
    return { ok: true, data: asked };
  }, [offer]);

  useEffect(() => {
    let isOpen = true;
    const add = (fields: Partial<OfferDetail>) => isOpen && setState((known) => ({ ...known, ...fields }));
    add({ isLoading: isOnline });
    ask()
      .catch(() => undefined)
      .finally(() => add({ isLoading: false }));
    subjectNamesOf(offer).then(
      (subjects) => add({ subjects }),
      () => undefined,
    );
    return () => {
      isOpen = false;
    };
  }, [offer, isOnline, ask]);
  return { ...state, ask };
}

async function subjectNamesOf({ kind, subjectIds }: SchoolOffer): Promise<string[]> {
  if (kind !== "subject" || !subjectIds.length) return [];
  const subjects = await repositories.subject.getAll();
  return subjects.filter(({ id }) => subjectIds.includes(id)).map(({ name }) => name);
}
