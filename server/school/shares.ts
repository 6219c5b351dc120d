import { z } from "zod";
import type { Queries } from "../database/database";

/** What a teacher lets the school see of a classroom. */
export interface Scope {
  aggregate: boolean;
  detail: boolean;
  categories: { behavior: boolean; behaviorReason: boolean; meetings: boolean; notes: boolean };
}

export interface Share extends Scope {
  linkId: string;
  grantedAt: string | null;
  revokedAt: string | null;
  updatedAt: string | null;
}

const NOTHING: Scope = {
  aggregate: false,
  detail: false,
  categories: { behavior: false, behaviorReason: false, meetings: false, notes: false },
};
const consent = z.object({ link_id: z.string(), chosen_at: z.number(), scope: z.string() });

/** The categories belong to the students' details, and the reasons to the points that they explain. */
export function scopeOf({ aggregate, detail, categories }: Scope): Scope {
  const { behavior, behaviorReason, meetings, notes } = categories;
  const allowed = { behavior, behaviorReason: behavior && behaviorReason, meetings, notes };
  return { aggregate, detail, categories: detail ? allowed : NOTHING.categories };
}

/** What holds for each of the links: nothing until the teacher has chosen. */
export async function sharesOf(queries: Queries, linkIds: readonly string[]): Promise<Share[]> {
  const shares = new Map<string, Share>(
    linkIds.map((linkId) => [
      linkId,
      { linkId, ...NOTHING, grantedAt: null, revokedAt: null, updatedAt: null },
    ]),
  );
  const choices = await queries.select(
    consent,
    "SELECT * FROM school_consents WHERE link_id IN (SELECT value FROM json_each(?)) ORDER BY id",
    [JSON.stringify(linkIds)],
  );
  for (const { link_id, chosen_at, scope } of choices) {
    const before = shares.get(link_id);
    if (!before) continue;
    const chosen: Scope = JSON.parse(scope);
    const updatedAt = new Date(chosen_at).toISOString();
    const share = { ...before, ...chosen, updatedAt };
    if (isOn(chosen) && !isOn(before)) Object.assign(share, { grantedAt: updatedAt, revokedAt: null });
    if (!isOn(chosen) && isOn(before)) share.revokedAt = updatedAt;
    shares.set(link_id, share);
  }
  return [...shares.values()];
}

const isOn = ({ aggregate, detail }: Scope) => aggregate || detail;
