import { z } from "zod/mini";
import type { FamilyStatus, SpecialNeed } from "@/store/core/records";
import { parseSchoolSchedule } from "@/store/rules/school-schedule";
import { isNonEmptyText, isRecord } from "@/store/rules/untrusted";

/*
 * What the server says about schools. Every field has a value for when it is missing or of another kind, so that no
 * reader has to ask. Only the list of links must be there: a device takes each link that it lacks for ended.
 */

const text = z.catch(z.string(), "");
const textOrNull = z.catch(z.nullable(z.string()), null);
const numberOrNull = z.catch(z.nullable(z.number()), null);
const flag = z.catch(z.boolean(), false);
const orEmpty = z.transform((value) => (isRecord(value) ? value : {}));
const recordsIn = z.transform((value) => (Array.isArray(value) ? value.filter(isRecord) : []));
const textsIn = z.transform((value): string[] =>
  Array.isArray(value) ? value.filter((entry) => typeof entry === "string") : [],
);
const schedule = z.transform(parseSchoolSchedule);

const offer = z.object({
  offerId: text,
  organizationId: text,
  organizationName: text,
  status: z.catch(z.enum(["accepted", "pending"]), "pending"),
  /** A teacher of the whole class, or of some of its subjects. */
  kind: z.catch(z.enum(["homeroom", "subject"]), "homeroom"),
  subjectIds: textsIn,
  classroom: z.pipe(
    orEmpty,
    z.pipe(
      z.object({
        orgClassroomId: text,
        name: text,
        grade: numberOrNull,
        branch: textOrNull,
        academicYear: textOrNull,
        yearStart: numberOrNull,
      }),
      z.transform(({ branch, academicYear, yearStart, ...classroom }) => ({
        ...classroom,
        stream: branch,
        academicYearText: academicYear,
        startYear: yearStart,
      })),
    ),
  ),
  createdAt: textOrNull,
});
export type SchoolOffer = z.infer<typeof offer>;

/** A student as the school sends it. `schoolContactFrom` reads the contact fields. */
export interface SchoolRosterStudent {
  id: string;
  firstName?: string;
  lastName?: string;
  nationalCode?: string | null;
  specialNeeds?: SpecialNeed[];
  familyStatus?: FamilyStatus | null;
  [contactField: string]: unknown;
}

const pair = z.object({ orgStudentId: text, studentRecordId: text, method: text });

const offerWithStudents = z.object({
  ...offer.shape,
  students: recordsIn,
  pairs: z.pipe(recordsIn, z.array(pair)),
  ambiguous: textsIn,
  sealsSchoolFile: flag,
  schedule,
  knownPersons: z.pipe(recordsIn, z.array(z.object({ orgStudentId: text, personId: text }))),
});

function readDetail({ students, pairs, knownPersons, schedule, ...rest }: z.infer<typeof offerWithStudents>) {
  const isAccepted = rest.status === "accepted";
  const usable = students.filter((student): student is SchoolRosterStudent => isNonEmptyText(student.id));
  return {
    ...rest,
    preview: usable.map(({ id, firstName, lastName, nationalCode, hasNationalCode }) => ({
      id,
      firstName: text.parse(firstName),
      lastName: text.parse(lastName),
      hasNationalCode: isAccepted ? isNonEmptyText(nationalCode) : hasNationalCode === true,
    })),
    /** Empty until the offer is accepted. */
    roster: isAccepted ? usable : [],
    /** Some student came without an id. */
    rosterIncomplete: isAccepted && usable.length < students.length,
    /** The server's own matches: the same person as in an earlier year, or the same national code. */
    pairs: pairs.flatMap(({ method, ...ids }) =>
      method === "person" || method === "bidx" ? [{ ...ids, method } as const] : [],
    ),
    knownPersons: knownPersons
      .filter(({ orgStudentId, personId }) => orgStudentId && personId)
      .map(({ orgStudentId, personId }) => ({ orgStudentId, person: personId })),
    ...(schedule && { schedule }),
  };
}

export const offers = z.pipe(
  orEmpty,
  z.pipe(
    z.object({ offers: z.pipe(recordsIn, z.array(offer)) }),
    z.transform((answer) => answer.offers),
  ),
);

export const offerDetail = z.pipe(orEmpty, z.pipe(offerWithStudents, z.transform(readDetail)));
export type SchoolOfferDetail = z.infer<typeof offerDetail>;

export const acceptedOffer = z.pipe(
  orEmpty,
  z.pipe(
    z.object({ ...offerWithStudents.shape, linkId: text, classroomRecordId: text }),
    z.transform(({ linkId, classroomRecordId, ...answer }) => ({
      ...readDetail(answer),
      linkId,
      /** The id that the classroom has on the teacher's devices. */
      classroomRecordId,
    })),
  ),
);
export type AcceptedSchoolOffer = z.infer<typeof acceptedOffer>;

const link = z.object({
  linkId: text,
  organizationId: text,
  organizationName: text,
  orgClassroomId: text,
  /** The teacher's classroom. */
  classroomRecordId: text,
  linkedAt: textOrNull,
});
export type SchoolLink = z.infer<typeof link>;

export const links = z.pipe(
  z.object({ links: z.array(link) }),
  z.transform((answer) => answer.links),
);

const change = z.object({
  /** "students" and "classrooms"; other kinds may come. */
  entity: text,
  id: text,
  seq: z.catch(z.number(), 0),
  deleted: flag,
  /** The student stands in another classroom of the school now. */
  moved: flag,
  payload: z.catch(z.nullable(z.record(z.string(), z.unknown())), null),
});
export type SchoolChange = z.infer<typeof change>;

export const changes = z.pipe(
  orEmpty,
  z.object({
    changes: z.pipe(recordsIn, z.array(change)),
    nextCursor: numberOrNull,
    hasMore: flag,
    sealsSchoolFile: flag,
    schedule,
  }),
);

export const relinked = z.pipe(orEmpty, z.object({ relinked: z.catch(z.number(), 0) }));

const categories = z.pipe(
  z.object({ behavior: flag, behaviorReason: flag, meetings: flag, notes: flag }),
  z.transform((read) => ({ ...read, behaviorReason: read.behavior && read.behaviorReason })),
);
const share = z.object({
  linkId: text,
  aggregate: flag,
  detail: flag,
  /** Missing where the server doesn't know them. */
  categories: z.catch(z.optional(categories), undefined),
  grantedAt: textOrNull,
  revokedAt: textOrNull,
  updatedAt: textOrNull,
});
export type SchoolShare = z.infer<typeof share>;

export const shares = z.pipe(
  orEmpty,
  z.pipe(
    z.object({ shares: z.pipe(recordsIn, z.array(share)) }),
    z.transform((answer) => answer.shares),
  ),
);
export const storedShare = z.pipe(
  orEmpty,
  z.pipe(
    z.object({ share: z.pipe(orEmpty, share) }),
    z.transform((answer) => answer.share),
  ),
);
