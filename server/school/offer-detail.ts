import type { Services } from "../services";
import { SyncRows } from "../sync/sync-rows";
import { classListOf, type StudentRow, studentAnswer } from "./class-list";
import { isLink, type Offer, offerAnswer, scheduleOf, type Teacher } from "./offers";
import { ownStudentsOf } from "./own-students";
import { pairStudents } from "./pair-students";
import { knownPersonsOf } from "./persons";

/** The offer with its students, and how they match those of a classroom of the teacher's own. */
export async function offerDetail(
  { database, encryption }: Pick<Services, "database" | "encryption">,
  { accountId }: Teacher,
  offer: Offer,
  classroomId?: string,
) {
  const students = await classListOf(database, offer.class_id);
  const persons = await knownPersonsOf(database, encryption, accountId, offer.school_id);
  const own = classroomId ? await new SyncRows(accountId, database, encryption).studentsOf(classroomId) : [];
  const matches = pairStudents(
    students.map(({ id, number_trace, code_trace }) => ({
      id,
      codeTrace: code_trace,
      personId: persons.get(number_trace),
    })),
    ownStudentsOf(own, encryption),
  );
  return {
    ...offerAnswer(offer),
    students: students.map((student) =>
      isLink(offer) ? studentAnswer(student, encryption) : previewOf(student),
    ),
    ...matches,
    knownPersons: students.flatMap(({ id, number_trace }) => {
      const personId = persons.get(number_trace);
      return personId && personId !== id ? [{ orgStudentId: id, personId }] : [];
    }),
    sealsSchoolFile: offer.seals_school_file === 1,
    schedule: scheduleOf(offer),
  };
}

/** Until the class is accepted, names are enough. */
function previewOf({ id, content, code_trace }: StudentRow) {
  const { firstName, lastName } = JSON.parse(content);
  return { id, firstName, lastName, hasNationalCode: code_trace !== null };
}
