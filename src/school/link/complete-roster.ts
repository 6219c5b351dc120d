import type { AcceptedSchoolOffer, SchoolRosterStudent } from "./school-answers";
import { type SchoolApiResult, schoolOfferApi } from "./school-offer-api";

const MAX_PAGES = 20;

/** A list in which some student came without an id is put together again from the link's changes. */
export async function completeRoster(
  answer: AcceptedSchoolOffer,
): Promise<SchoolApiResult<AcceptedSchoolOffer>> {
  if (!answer.rosterIncomplete) return { ok: true, data: answer };
  const students = new Map<string, SchoolRosterStudent | undefined>();
  let cursor = 0;
  for (let pages = 0; pages < MAX_PAGES; pages++) {
    const page = await schoolOfferApi.changes(answer.linkId, cursor);
    if (!page.ok) return page;
    for (const { entity, id, deleted, moved, payload } of page.data.changes) {
      if (entity !== "students" || !id) continue;
      students.set(id, deleted || moved || !payload ? undefined : { ...payload, id });
    }
    cursor = page.data.nextCursor;
    if (page.data.hasMore) continue;
    const roster = [...students.values()].filter((student) => student !== undefined);
    return { ok: true, data: { ...answer, roster, rosterIncomplete: false } };
  }
  return { ok: false, error: "unknown" };
}
