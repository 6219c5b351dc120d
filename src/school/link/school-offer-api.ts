import { BackendError, NetworkError, SHORT_TIMEOUT } from "@/shell/server/backend-errors";
import { backendRequest } from "@/shell/server/backend-request";
import type { AnswerSchema } from "@/shell/server/create-backend-request";
import { deviceService } from "@/shell/server/device-service";
import type { SchoolSchedule } from "@/store/rules/school-schedule";
import type {
  AcceptedSchoolOffer,
  SchoolChange,
  SchoolLink,
  SchoolOffer,
  SchoolOfferDetail,
  SchoolShare,
} from "./school-answers";

/** The server's refusals that a screen has a sentence for. */
const REFUSALS = [
  "already_accepted",
  "offer_not_found",
  "link_not_found",
  "link_conflict",
  "classroom_archived",
  "rate_limited",
  "not_found",
] as const;

export type SchoolErrorCode = (typeof REFUSALS)[number] | "not_registered" | "offline" | "unknown";

export type SchoolApiResult<Data> = { ok: true; data: Data } | { ok: false; error: SchoolErrorCode };

export interface StudentPair {
  orgStudentId: string;
  /** The teacher's own row. */
  studentRecordId: string;
}

export interface OfferAcceptance {
  mode: "new" | "merge";
  /** Only in "merge": the teacher's classroom that the offer joins. */
  classroomRecordId?: string;
  pairs: (StudentPair & { method: "person" | "bidx" | "name" | "manual" })[];
  /** Students without a pair whom the teacher knows from an earlier year. */
  persons?: { orgStudentId: string; personId: string }[];
}

export type ShareCategory = "behavior" | "behaviorReason" | "meetings" | "notes";

/** What the school may see of a linked classroom. */
export interface ShareScope {
  aggregate: boolean;
  detail: boolean;
  categories?: Record<ShareCategory, boolean> | undefined;
}

export interface SchoolChangesPage {
  changes: SchoolChange[];
  nextCursor: number;
  hasMore: boolean;
  sealsSchoolFile: boolean;
  /** The whole timetable as it is now. */
  schedule?: SchoolSchedule | undefined;
}

export const NO_CATEGORIES: Readonly<Record<ShareCategory, boolean>> = {
  behavior: false,
  behaviorReason: false,
  meetings: false,
  notes: false,
};

/** Which wording of `SHARE_TEXT` the teacher has agreed to. */
const CONSENT_TEXT_VERSION = 7;

const answers = () => import("./school-answers");

/** What schools and teachers have to do with each other, as our server keeps it. No operation ever rejects. */
export const schoolOfferApi = {
  offers(): Promise<SchoolApiResult<SchoolOffer[]>> {
    return ask("/organization/offers", async () => (await answers()).offers);
  },

  /** With a classroom of the teacher's own, the server also tells whom it finds there. */
  detail(offerId: string, classroomId?: string): Promise<SchoolApiResult<SchoolOfferDetail>> {
    const query = classroomId ? `?classroomId=${encodeURIComponent(classroomId)}` : "";
    return ask(`${offerPath(offerId)}${query}`, async () => (await answers()).offerDetail);
  },

  accept(
    offerId: string,
    { persons, ...acceptance }: OfferAcceptance,
  ): Promise<SchoolApiResult<AcceptedSchoolOffer>> {
    const body = { ...acceptance, ...(persons?.length && { persons }) };
    return ask(`${offerPath(offerId)}/accept`, async () => (await answers()).acceptedOffer, body);
  },

  decline(offerId: string): Promise<SchoolApiResult<true>> {
    return ask(`${offerPath(offerId)}/decline`, accepted, {});
  },

  links(): Promise<SchoolApiResult<SchoolLink[]>> {
    return ask("/organization/links", async () => (await answers()).links);
  },

  /** What the school has changed since the cursor. */
  async changes(linkId: string, cursor: number): Promise<SchoolApiResult<SchoolChangesPage>> {
    const since = Math.max(0, Math.floor(cursor));
    const result = await ask(
      `/organization/links/changes?link=${encodeURIComponent(linkId)}&since=${since}`,
      async () => (await answers()).changes,
    );
    if (!result.ok) return result;
    return { ok: true, data: { ...result.data, nextCursor: result.data.nextCursor ?? cursor } };
  },

  leave(linkId: string): Promise<SchoolApiResult<true>> {
    return ask(`/organization/links/${encodeURIComponent(linkId)}/leave`, accepted, {});
  },

  relink(linkId: string, pairs: readonly StudentPair[]): Promise<SchoolApiResult<{ relinked: number }>> {
    const path = `/organization/links/${encodeURIComponent(linkId)}/relink`;
    return ask(path, async () => (await answers()).relinked, { pairs });
  },

  shares(): Promise<SchoolApiResult<SchoolShare[]>> {
    return ask("/organization/shares", async () => (await answers()).shares);
  },

  setShare(
    linkId: string,
    { aggregate, detail, categories }: ShareScope,
  ): Promise<SchoolApiResult<SchoolShare>> {
    return ask(
      `/organization/shares/${encodeURIComponent(linkId)}`,
      async () => (await answers()).storedShare,
      {
        aggregate,
        detail,
        categories: { ...NO_CATEGORIES, ...(detail && categories) },
        consentText: CONSENT_TEXT_VERSION,
      },
    );
  },
};

const offerPath = (offerId: string) => `/organization/offers/${encodeURIComponent(offerId)}`;
const accepted = () => import("@/shell/server/device-answers").then((answers) => answers.accepted);

/** A call with a body is a POST. */
async function ask<Answer>(
  path: string,
  answer: () => Promise<AnswerSchema<Answer>>,
  body?: object,
): Promise<SchoolApiResult<Answer>> {
  const token = await deviceService.getToken();
  if (!token) return { ok: false, error: "not_registered" };
  const method = body ? "POST" : "GET";
  try {
    const data = await backendRequest({ method, path, token, body, timeoutMs: SHORT_TIMEOUT, answer });
    return { ok: true, data };
  } catch (error) {
    return { ok: false, error: codeOf(error) };
  }
}

function codeOf(error: unknown): SchoolErrorCode {
  if (error instanceof NetworkError) return "offline";
  if (!(error instanceof BackendError)) return "unknown";
  if (error.code === "unauthorized") return "not_registered";
  return REFUSALS.find((code) => code === error.code) ?? "unknown";
}
