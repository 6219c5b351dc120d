import { createId } from "@/store/rules/create-id";
import type { Queries } from "../database/database";
import type { Encryption } from "../encryption";
import { classListOf } from "./class-list";
import { findLink, findOpenOffer, type Link, type Teacher } from "./offers";
import { type KnownPerson, learnPersons, personsOfPairs, type StudentPair } from "./persons";

export interface Acceptance {
  /** The teacher's own classroom that the class joins. Without it a new one is made. */
  classroomRecordId?: string | undefined;
  pairs: readonly StudentPair[];
  /** Under which person ids she has other students of the class. */
  persons: readonly KnownPerson[];
}

/** Inside a transaction. The answer may have got lost: then the last acceptance counts, on the same link. */
export async function acceptOffer(
  queries: Queries,
  encryption: Encryption,
  teacher: Teacher,
  offerId: string,
  { classroomRecordId, pairs, persons }: Acceptance,
  now: number,
): Promise<Link> {
  const { accountId, deviceId } = teacher;
  const offer = await findOpenOffer(queries, teacher, offerId);
  const paired = await personsOfPairs(queries, encryption, accountId, offer, pairs);
  const students = await classListOf(queries, offer.class_id);
  const joining = students.map(({ id }) => ({ orgStudentId: id, personId: id }));
  await learnPersons(queries, accountId, offer.school_id, [...joining, ...persons, ...paired]);

  const linkId = offer.link_id ?? createId();
  // The link's own id serves for a new classroom: the school's would meet the classroom of a link that was cut.
  await queries.run(
    `UPDATE school_offers SET answer = 'accepted', answered_at = coalesce(answered_at, ?), account_id = ?,
      device_id = ?, link_id = ?, classroom_id = ? WHERE id = ?`,
    [now, accountId, deviceId, linkId, classroomRecordId ?? linkId, offer.id],
  );
  return findLink(queries, teacher, linkId);
}
