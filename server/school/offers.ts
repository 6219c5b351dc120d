import { z } from "zod";
import { formatAcademicYear } from "@/store/rules/academic-years";
import type { SchoolSchedule } from "@/store/rules/school-schedule";
import type { Queries } from "../database/database";
import { CallError } from "../errors";

const offerRow = z.object({
  id: z.string(),
  class_id: z.string(),
  subject_ids: z.string(),
  created_at: z.number(),
  answer: z.enum(["accepted", "declined", "left"]).nullable(),
  answered_at: z.number().nullable(),
  link_id: z.string().nullable(),
  classroom_id: z.string().nullable(),
  school_id: z.string(),
  school_name: z.string(),
  year: z.number(),
  is_archived: z.number(),
  name: z.string(),
  grade: z.number(),
  branch: z.string().nullable(),
  class_seq: z.number(),
  timetable: z.string().nullable(),
  seals_school_file: z.number(),
  is_callers: z.number(),
});

/** What a school has offered to a teacher and, once she has accepted it, the link. */
export type Offer = z.infer<typeof offerRow>;
export type Link = Offer & { answer: "accepted"; link_id: string };

/** A teacher who has proved her number, on one of her devices. */
export interface Teacher {
  accountId: string;
  deviceId: string;
  phone: string;
}

/**
 * All that the office's lists still have for her. An accepted one is the caller's when it was accepted there: that
 * device brings the class in, and the others wait for it, unless it has been signed out.
 */
export function findOffers(queries: Queries, { accountId, deviceId, phone }: Teacher): Promise<Offer[]> {
  return queries.select(
    offerRow,
    `SELECT school_offers.*, school_id, schools.name AS school_name, school_classes.year,
        schools.year <> school_classes.year AS is_archived, school_classes.name, grade, branch,
        school_classes.seq AS class_seq, timetable, seals_school_file,
        (device_id NOT IN (SELECT id FROM devices WHERE account_id = ? AND revoked_at IS NULL AND id <> ?))
          IS NOT FALSE AS is_callers
      FROM school_offers JOIN school_classes ON school_classes.id = class_id
        JOIN schools ON schools.id = school_id
      WHERE phone = ? AND school_offers.is_listed = 1 ORDER BY school_offers.rowid`,
    [accountId, deviceId, phone],
  );
}

/** The offer as something that this device may still bring in. */
export async function findOpenOffer(queries: Queries, teacher: Teacher, id: string): Promise<Offer> {
  const offer = (await findOffers(queries, teacher)).find((other) => other.id === id);
  if (!offer || offer.answer === "declined" || offer.answer === "left") throw offerNotFoundError();
  if (isLink(offer) && !offer.is_callers) throw alreadyAcceptedError();
  if (!isLink(offer) && offer.is_archived)
    throw new CallError(409, "classroom_archived", "این کلاس مال سال قبل است.");
  return offer;
}

export async function findLinks(queries: Queries, teacher: Teacher): Promise<Link[]> {
  return (await findOffers(queries, teacher)).filter(isLink);
}

export async function findLink(queries: Queries, teacher: Teacher, linkId: string): Promise<Link> {
  const link = (await findLinks(queries, teacher)).find(({ link_id }) => link_id === linkId);
  if (!link) throw new CallError(404, "link_not_found", "این کلاس دیگر به مدرسه وصل نیست.");
  return link;
}

export const offerNotFoundError = () => new CallError(404, "offer_not_found", "این پیشنهاد دیگر باز نیست.");
export const alreadyAcceptedError = () =>
  new CallError(409, "already_accepted", "این پیشنهاد پیش‌تر پذیرفته شده است.");

export const isLink = (offer: Offer): offer is Link => offer.answer === "accepted";

export function offerAnswer(offer: Offer) {
  const subjectIds: string[] = JSON.parse(offer.subject_ids);
  return {
    offerId: offer.id,
    organizationId: offer.school_id,
    organizationName: offer.school_name,
    status: isLink(offer) ? "accepted" : "pending",
    kind: subjectIds.length > 0 ? "subject" : "homeroom",
    subjectIds,
    classroom: {
      orgClassroomId: offer.class_id,
      name: offer.name,
      grade: offer.grade,
      branch: offer.branch,
      academicYear: formatAcademicYear(offer.year),
      yearStart: offer.year,
    },
    createdAt: timeText(offer.created_at),
  };
}

export function linkAnswer(link: Link) {
  return {
    linkId: link.link_id,
    organizationId: link.school_id,
    organizationName: link.school_name,
    orgClassroomId: link.class_id,
    classroomRecordId: link.classroom_id,
    linkedAt: timeText(link.answered_at ?? 0),
  };
}

/** Whoever teaches some subjects of the class gets only their lessons. Nothing where the office sends no timetable. */
export function scheduleOf({ timetable, subject_ids }: Offer): SchoolSchedule | undefined {
  if (!timetable) return undefined;
  const { cells, rotationAnchor }: SchoolSchedule = JSON.parse(timetable);
  const subjectIds: string[] = JSON.parse(subject_ids);
  const own = cells.filter(({ subjectId }) => subjectIds.length === 0 || subjectIds.includes(subjectId));
  return { cells: own, rotationAnchor };
}

const timeText = (milliseconds: number) => new Date(milliseconds).toISOString();
