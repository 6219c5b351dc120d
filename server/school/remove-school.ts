import type { Queries } from "../database/database";

const CLASSES = "(SELECT id FROM school_classes WHERE school_id = ?)";

/** In this order, for some rows name others. */
const REMOVALS = [
  "DELETE FROM school_consents WHERE school_id = ?",
  "DELETE FROM school_persons WHERE school_id = ?",
  `DELETE FROM school_offers WHERE class_id IN ${CLASSES}`,
  `DELETE FROM school_places WHERE class_id IN ${CLASSES}`,
  "DELETE FROM school_students WHERE school_id = ?",
  "DELETE FROM school_classes WHERE school_id = ?",
  "DELETE FROM schools WHERE id = ?",
];

/** Inside a transaction. The teachers' devices then cut their links by themselves, and keep their classrooms. */
export async function removeSchool(queries: Queries, schoolId: string) {
  for (const removal of REMOVALS) await queries.run(removal, [schoolId]);
}
