import { z } from "zod";
import type { Queries } from "../database/database";
import type { Encryption } from "../encryption";
import { CallError } from "../errors";
import { SyncRows } from "../sync/sync-rows";
import type { Offer } from "./offers";
import { type OwnStudent, ownStudentsOf } from "./own-students";

/** A student of the school and the teacher's own row of her. */
export interface StudentPair {
  orgStudentId: string;
  studentRecordId: string;
}

export interface KnownPerson {
  orgStudentId: string;
  personId: string;
}

/** The persons behind the teacher's rows. What isn't synchronised yet counts under its id. */
export async function personsOfPairs(
  queries: Queries,
  encryption: Encryption,
  accountId: string,
  offer: Offer,
  pairs: readonly StudentPair[],
): Promise<KnownPerson[]> {
  const ids = pairs.map(({ studentRecordId }) => studentRecordId);
  const own = await ownStudentsNamed(queries, encryption, accountId, ids);
  await refuseConflicts(queries, offer, pairs, own);
  return pairs.map(({ orgStudentId, studentRecordId }) => ({
    orgStudentId,
    personId: own.get(studentRecordId)?.personId ?? studentRecordId,
  }));
}

async function ownStudentsNamed(
  queries: Queries,
  encryption: Encryption,
  accountId: string,
  ids: readonly string[],
): Promise<Map<string, OwnStudent>> {
  const rows = await new SyncRows(accountId, queries, encryption).named(
    ids.map((id) => ({ entity: "students", id })),
  );
  return new Map(ownStudentsOf(rows.values(), encryption).map((student) => [student.id, student]));
}

/** A row can be only one of the students whom the school has this year. */
async function refuseConflicts(
  queries: Queries,
  { school_id, year }: Offer,
  pairs: readonly StudentPair[],
  own: Map<string, OwnStudent>,
) {
  const others = pairs.flatMap(({ orgStudentId, studentRecordId }) => {
    const linked = own.get(studentRecordId)?.orgStudentId;
    return linked && linked !== orgStudentId ? [linked] : [];
  });
  const standing = await queries.select(
    z.unknown(),
    `SELECT 1 FROM school_students JOIN school_places ON student_id = school_students.id AND state = 'here'
      WHERE school_id = ? AND year = ? AND school_students.id IN (SELECT value FROM json_each(?))`,
    [school_id, year, JSON.stringify(others)],
  );
  const isPairedTwice = new Set(pairs.map(({ studentRecordId }) => studentRecordId)).size < pairs.length;
  if (standing.length > 0 || isPairedTwice)
    throw new CallError(409, "link_conflict", "یکی از دانش‌آموزان تو به ردیف دیگری از همین مدرسه وصل است.");
}

/** Of several for one student the last counts. Gives how many are the school's students. */
export function learnPersons(
  queries: Queries,
  accountId: string,
  schoolId: string,
  persons: readonly KnownPerson[],
): Promise<number> {
  return queries.run(
    `INSERT INTO school_persons (account_id, school_id, number_trace, person_id)
      SELECT ?, school_id, number_trace, value ->> 1 FROM json_each(?) JOIN school_students ON school_students.id = value ->> 0
        WHERE school_id = ? ON CONFLICT (account_id, school_id, number_trace) DO UPDATE SET person_id = excluded.person_id`,
    [
      accountId,
      JSON.stringify([...new Map(persons.map(({ orgStudentId, personId }) => [orgStudentId, personId]))]),
      schoolId,
    ],
  );
}

/** By the trace of the office's number, which stays with a student. */
export async function knownPersonsOf(
  queries: Queries,
  encryption: Encryption,
  accountId: string,
  schoolId: string,
) {
  const rows = await queries.select(
    z.object({ number_trace: z.string(), person_id: z.string() }),
    "SELECT number_trace, person_id FROM school_persons WHERE account_id = ? AND school_id = ?",
    [accountId, schoolId],
  );
  const ids = rows.map(({ person_id }) => person_id);
  // A row that counted under its id may be synchronised by now, and tells whose it is.
  const own = await ownStudentsNamed(queries, encryption, accountId, ids);
  return new Map(
    rows.map(({ number_trace, person_id }) => [number_trace, own.get(person_id)?.personId ?? person_id]),
  );
}
